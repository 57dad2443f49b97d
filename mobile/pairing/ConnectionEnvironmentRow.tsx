import { connectionStatusText } from "@quarnix/client-runtime/connection/presentation"
import { resolveEnvironmentMachineKind } from "@quarnix/contracts/server/serverConfig"
import type * as AsyncResult from "effect/reactivity/AsyncResult"
import { useState } from "react"
import { Pressable, View } from "react-native"
import Animated, { FadeIn, FadeOut, LinearTransition } from "react-native-reanimated"
import { ConnectionStatusDot } from "../connection/computers/ConnectionStatusDot"
import { EnvironmentMachineSymbol } from "../connection/computers/EnvironmentMachineSymbol"
import type { WorkspaceEnvironment } from "../connection/computers/workspaceState"
import { useEnvironmentServerConfig } from "../connection/environmentServers"
import { resolveRelayConnectionError } from "../connection/relay/relayTexts"
import { useRelayCloseReason } from "../connection/relay/useRelayCloseReason"
import { succeededOrAlert } from "../connection/succeededOrAlert"
import { SymbolView } from "../theme/icons/SymbolView"
import { joinClasses } from "../theme/joinClasses"
import { AppText } from "../theme/text/AppText"
import { AppTextInput, type AppTextInputProps } from "../theme/text/AppTextInput"
import { copyTextWithHaptic } from "../theme/text/copyText"
import { ControlPill } from "../theme/views/ControlPill"
import { PAIRING_ERROR_ADDRESS } from "./pairingErrorCopy"
import { completeAddress, parseUrl } from "./pairingLink"

/** Reconnecting to a computer that another phone has taken over takes it back. */
const reconnectActionCopy = ({
  blockedReason,
  defaultLabel
}: {
  readonly blockedReason: WorkspaceEnvironment["connectionBlockedReason"]
  readonly defaultLabel: string
}): { readonly label: string; readonly note: string | null } =>
  blockedReason === "replaced"
    ? { label: "切换到这部手机", note: "切换后，另一部手机会断开" }
    : { label: defaultLabel, note: null }

/** At an address without a certificate, others in the same network can read along. */
const wayOf = ({ displayUrl, isRelayManaged }: WorkspaceEnvironment): ReadonlyArray<string> => {
  if (isRelayManaged) return ["中继"]
  return displayUrl.startsWith("http:") ? ["直连", "未加密"] : ["直连"]
}

function TraceId({ traceId }: { readonly traceId: string }) {
  const copy = () => copyTextWithHaptic(traceId, { target: "connection-trace-id" })
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint="复制追踪 ID"
      onPress={copy}
      onLongPress={copy}
      className="min-h-11 justify-center self-start pl-[42px] pr-4"
    >
      <AppText className="text-2xs text-foreground-muted underline decoration-dotted">
        {`追踪 ID：${traceId}`}
      </AppText>
    </Pressable>
  )
}

function Field({ label, ...input }: AppTextInputProps & { readonly label: string }) {
  return (
    <View className="gap-1.5">
      <AppText className="font-orvel-medium text-xs text-foreground-muted">{label}</AppText>
      <AppTextInput accessibilityLabel={label} autoCorrect={false} {...input} />
    </View>
  )
}

/** What the user can change of a saved computer. */
interface ComputerChange {
  readonly label: string
  readonly displayUrl: string
}

/** Why a change was refused, unless the refusal says so itself. */
const whyNotSaved = ({ displayUrl, label }: ComputerChange): string => {
  if (label === "") return "名称不能为空。"
  return parseUrl(displayUrl) === undefined ? `${PAIRING_ERROR_ADDRESS}。` : "电脑更新失败。"
}

interface ConnectionEnvironmentRowProps {
  readonly environment: WorkspaceEnvironment
  readonly expanded: boolean
  readonly onToggle: () => void
  readonly onReconnect: () => void
  readonly onRemove: () => void
  readonly onUpdate: (change: ComputerChange) => Promise<AsyncResult.AsyncResult<unknown, unknown>>
}

/** A paired computer: how it is, and, once opened, what can be changed of it. */
export function ConnectionEnvironmentRow(props: ConnectionEnvironmentRowProps) {
  const { environment, expanded, onReconnect, onRemove, onToggle, onUpdate } = props
  const { connectionErrorTraceId, connectionState, displayUrl, environmentId, relayOnly } = environment
  const relayCloseReason = useRelayCloseReason(environmentId)
  const config = useEnvironmentServerConfig(environmentId)
  // Only the fields that the user has changed. The others follow the computer, or a new address would be saved with an old name.
  const [typed, setTyped] = useState<Partial<ComputerChange>>({})
  const [isSaving, setIsSaving] = useState(false)

  const connectionError = resolveRelayConnectionError({ ...environment, relayCloseReason })
  const machineKind = resolveEnvironmentMachineKind(config)
  const change = { label: environment.ownName, displayUrl, ...typed }
  const reconnect = reconnectActionCopy({
    blockedReason: environment.connectionBlockedReason,
    defaultLabel: "重新连接"
  })
  const status = connectionStatusText({
    phase: connectionState,
    error: connectionError,
    traceId: connectionErrorTraceId,
    blockedReason: environment.connectionBlockedReason
  })

  const save = async () => {
    const wanted = { label: change.label.trim(), displayUrl: completeAddress(change.displayUrl) }
    setIsSaving(true)
    const result = await onUpdate(wanted)
    setIsSaving(false)
    if (!succeededOrAlert(result, "无法更新电脑", whyNotSaved(wanted))) return
    setTyped({})
    onToggle()
  }

  return (
    <Animated.View layout={LinearTransition.duration(250)} className="overflow-hidden">
      <Pressable
        accessibilityRole="button"
        aria-expanded={expanded}
        onPress={onToggle}
        className="min-h-16 flex-row items-center gap-2.5 px-4 py-3 active:bg-subtle"
      >
        <ConnectionStatusDot
          state={connectionState}
          pulse={connectionState === "connecting" || connectionState === "reconnecting"}
          size={8}
        />
        <View className="min-w-0 flex-1 gap-0.5">
          <View className="flex-row items-center gap-1.5">
            <EnvironmentMachineSymbol kind={machineKind} size={14} tintColorClassName="accent-icon-muted" />
            <AppText numberOfLines={2} className="min-w-0 shrink font-orvel-bold text-base">
              {environment.fullName}
            </AppText>
          </View>
          <AppText numberOfLines={1} className="text-xs text-foreground-muted">
            {relayOnly ? "经梧岚中转连接" : displayUrl}
          </AppText>
          <AppText
            selectable={expanded}
            // An error is shown in full, because it says what to do.
            {...(!expanded && connectionState !== "error" && { numberOfLines: 1 })}
            className={joinClasses(
              "text-2xs text-foreground-muted",
              connectionError !== null && "text-danger-foreground"
            )}
          >
            {[...wayOf(environment), status].join(" · ")}
          </AppText>
        </View>
        <SymbolView
          name={expanded ? "chevron.up" : "chevron.down"}
          size={12}
          tintColorClassName="accent-icon-muted"
        />
      </Pressable>

      {connectionError !== null && connectionErrorTraceId !== null && (
        <TraceId traceId={connectionErrorTraceId} />
      )}

      {expanded && (
        <Animated.View
          entering={FadeIn.duration(200)}
          exiting={FadeOut.duration(150)}
          className="gap-4 px-4 pb-4 pt-1"
        >
          <Field
            label="名称"
            value={change.label}
            onChangeText={(label) => setTyped((last) => ({ ...last, label }))}
            autoCapitalize="words"
            placeholder="我的电脑"
          />
          {!relayOnly && (
            <Field
              label="URL"
              value={change.displayUrl}
              onChangeText={(address) => setTyped((last) => ({ ...last, displayUrl: address }))}
              autoCapitalize="none"
              keyboardType="url"
              placeholder="192.168.1.100:8080"
            />
          )}
          {reconnect.note !== null && (
            <View className="gap-1.5">
              <ControlPill variant="primary" label={reconnect.label} onPress={onReconnect} />
              <AppText className="text-center text-xs text-foreground-muted">{reconnect.note}</AppText>
            </View>
          )}
          <View className="flex-row items-center justify-end gap-2">
            <ControlPill
              variant="primary"
              icon="checkmark"
              label={isSaving ? "正在保存…" : "保存"}
              disabled={isSaving}
              onPress={() => void save()}
              className="flex-1"
            />
            <ControlPill icon="arrow.clockwise" accessibilityLabel={reconnect.label} onPress={onReconnect} />
            <ControlPill variant="danger" icon="trash" accessibilityLabel="移除电脑" onPress={onRemove} />
          </View>
        </Animated.View>
      )}
    </Animated.View>
  )
}

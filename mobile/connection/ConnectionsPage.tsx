import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ConnectionState } from "@quarnix/client-runtime/connection/connectionState"
import { ConnectionOnboarding } from "@quarnix/client-runtime/connection/onboarding"
import {
  connectionCatalogDisplayUrl,
  connectionStatusText,
  presentConnectionState
} from "@quarnix/client-runtime/connection/presentation"
import type { ConnectionCatalogEntry } from "@quarnix/client-runtime/connection/registrations"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import { createEnvironmentRpcQueryAtomFamily } from "@quarnix/client-runtime/state/environmentCells"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { useEffect, useState } from "react"
import { ScrollView, View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { AppText } from "../theme/text/AppText"
import { AppTextInput } from "../theme/text/AppTextInput"
import { ControlPill } from "../theme/views/ControlPill"
import { SettingsSection } from "../theme/views/SettingsSection"
import { environmentCatalog } from "./environmentCatalog"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"
import { useAtomCommand } from "./useAtomCommand"

const pair = createRuntimeCommand(connectionAtomRuntime, {
  label: "connections-page:pair",
  execute: (pairingUrl: string) =>
    Effect.flatMap(ConnectionOnboarding, (onboarding) => onboarding.registerPairing({ pairingUrl }))
})

/** What a computer's server says of itself. It is asked once for each connection, and the answer stays until the next. */
const serverConfig = createEnvironmentRpcQueryAtomFamily(connectionAtomRuntime, {
  label: "connections-page:server-config",
  tag: WS_METHODS.serverGetConfig
})

const PHASES: Readonly<Record<ConnectionState["phase"], string>> = {
  available: "未要求连接",
  offline: "手机没有网络",
  connecting: "正在连接",
  connected: "已连接",
  backoff: "等待重试",
  blocked: "已停止"
}

const STAGES: Readonly<Record<NonNullable<ConnectionState["stage"]>, string>> = {
  preparing: "取得许可",
  opening: "打开连接",
  synchronizing: "等待配置"
}

function Fact({ name, value }: { readonly name: string; readonly value: string }) {
  return (
    <View className="flex-row gap-3">
      <AppText className="w-20 text-sm text-foreground-muted">{name}</AppText>
      <AppText className="min-w-0 flex-1 text-sm">{value}</AppText>
    </View>
  )
}

/** Counts down to `until`, which also has to be its key. */
function Countdown({ until }: { readonly until: number }) {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 250)
    return () => clearInterval(timer)
  }, [])
  return <Fact name="下次重试" value={`${Math.max(0, Math.ceil((until - now) / 1000))} 秒后`} />
}

function Answer({ environmentId }: { readonly environmentId: EnvironmentId }) {
  const result = useAtomValue(serverConfig({ environmentId, input: {} }))
  const answer = Option.match(AsyncResult.value(result), {
    onNone: () => "还没有回答",
    onSome: ({ environment }) => `${environment.label}，版本 ${environment.serverVersion}`
  })
  return <Fact name="自称" value={result.waiting ? `${answer}（等待新的回答）` : answer} />
}

function ComputerSection({
  environmentId,
  entry
}: {
  readonly environmentId: EnvironmentId
  readonly entry: ConnectionCatalogEntry
}) {
  const result = useAtomValue(environmentCatalog.stateAtom(environmentId))
  const retry = useAtomCommand(environmentCatalog.retryNow)
  const remove = useAtomCommand(environmentCatalog.remove)
  const state = Option.getOrNull(AsyncResult.value(result))
  if (state === null) return null
  const { attempt, generation, lastFailure, phase, retryAt, stage } = state
  return (
    <SettingsSection title={entry.target.label} card>
      <View className="gap-2 p-4">
        <AppText accessibilityLiveRegion="polite" className="font-orvel-bold text-base">
          {connectionStatusText(presentConnectionState(state))}
        </AppText>
        <Fact name="地址" value={connectionCatalogDisplayUrl(entry) ?? "无"} />
        <Fact name="阶段" value={stage === null ? PHASES[phase] : `${PHASES[phase]}：${STAGES[stage]}`} />
        <Fact name="尝试" value={`第 ${attempt} 次，连接编号 ${generation}`} />
        {retryAt === null ? <Fact name="下次重试" value="无" /> : <Countdown key={retryAt} until={retryAt} />}
        <Fact name="上次失败" value={lastFailure?.detail ?? "无"} />
        <Answer environmentId={environmentId} />
        <View className="flex-row gap-2 pt-2">
          <ControlPill variant="neutral" label="立即重试" onPress={() => void retry(environmentId)} />
          <ControlPill variant="neutral" label="移除" onPress={() => void remove(environmentId)} />
        </View>
      </View>
    </SettingsSection>
  )
}

function PairingField() {
  const [link, setLink] = useState("")
  const [problem, setProblem] = useState<string | null>(null)
  const connect = useAtomCommand(pair)
  const add = async () => {
    const result = await connect(link)
    if (AsyncResult.isFailure(result)) setProblem(String(squashAtomCommandFailure(result)))
    else {
      setLink("")
      setProblem(null)
    }
  }
  return (
    <View className="gap-2">
      <AppTextInput
        accessibilityLabel="配对链接"
        placeholder="配对链接"
        autoCapitalize="none"
        autoCorrect={false}
        value={link}
        onChangeText={setLink}
        onSubmitEditing={() => void add()}
      />
      <ControlPill variant="primary" label="添加电脑" disabled={link === ""} onPress={() => void add()} />
      {problem === null ? null : <AppText className="text-sm text-danger-foreground">{problem}</AppText>}
    </View>
  )
}

/** How each computer is connected, step by step. For developers who work on the connections. */
export default function ConnectionsPage() {
  const { entries, isReady } = useAtomValue(environmentCatalog.catalogValueAtom)
  const insets = useSafeAreaInsets()
  return (
    <ScrollView
      className="flex-1 bg-screen"
      contentContainerClassName="w-full max-w-2xl gap-6 self-center p-4"
      contentContainerStyle={{ paddingTop: insets.top + 16, paddingBottom: insets.bottom + 16 }}
    >
      <AppText accessibilityRole="header" aria-level={1} className="font-orvel-bold text-xl">
        电脑的连接
      </AppText>
      {isReady ? null : <AppText className="text-base">正在读取已保存的电脑…</AppText>}
      {[...entries].map(([environmentId, entry]) => (
        <ComputerSection key={environmentId} environmentId={environmentId} entry={entry} />
      ))}
      <PairingField />
    </ScrollView>
  )
}

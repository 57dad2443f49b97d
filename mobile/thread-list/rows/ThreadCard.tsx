import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentMachineKind } from "@quarnix/contracts/environment/environmentDescriptor"
import { use } from "react"
import { Pressable, View } from "react-native"
import { EnvironmentMachineSymbol } from "../../connection/computers/EnvironmentMachineSymbol"
import { activityTime, resolveConversationStatus } from "../../docket/conversationStatus"
import { useIsBesideList } from "../../frame/navigation/selectedThread"
import type { ProviderInstanceLook } from "../../models/providerInstance"
import { ProviderInstanceIcon } from "../../models/ProviderInstanceIcon"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText, RowText } from "../../theme/text/AppText"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { relativeTime } from "../../theme/time/relativeTime"
import { useRowActions } from "../../theme/views/swipe/rowActions"
import { RowSurfaceContext } from "../../theme/views/swipe/swipeContext"
import { CaseMark } from "./CaseMark"
import type { ConversationListRowProps } from "./ConversationListRow"

export interface ThreadCardProps extends ConversationListRowProps {
  /** Null while the phone does not know the case. */
  readonly project: ScopedProject | null
  readonly machine: EnvironmentMachineKind
  readonly agent: ProviderInstanceLook | null
}

const STATUS = {
  approval: { label: "审批", colour: "text-warning-foreground" },
  input: { label: "输入", colour: "text-foreground-secondary" },
  working: { label: "运行中", colour: "text-adaptive-sky-600-400" },
  unheard: null,
  failed: { label: "失败", colour: "text-danger-foreground" },
  broken: null,
  ready: null
} as const

/** What a card and a row on a shelf have in common: the part that opens the conversation. */
const useThreadButton = (props: ThreadCardProps, told: ReadonlyArray<string | false | null>) => {
  const { accessibilityHint, hasQueuedMessages, isPinned, onLongPress, onSelectThread, thread, title } = props
  const isBesideList = useIsBesideList(thread)
  const said = [title, isPinned && "已置顶", hasQueuedMessages && "消息已排队等待发送", ...told]
  const button = {
    accessibilityRole: "button",
    "aria-current": isBesideList || undefined,
    accessibilityState: { selected: isBesideList },
    accessibilityLabel: said.filter(Boolean).join("，"),
    accessibilityHint,
    ...useRowActions(),
    onPress: () => onSelectThread(thread),
    onLongPress
  } as const
  return { isBesideList, button }
}

const Queued = () => <SymbolView name="tray.and.arrow.up" size={12} tintColorClassName="accent-icon-muted" />

/** A conversation that is at hand: its case, what it is about, where it stands and who works on it. */
export function ThreadCard(props: ThreadCardProps) {
  const { agent, children, environmentLabel, machine, now, project, projectTitle, thread, title } = props
  const status = STATUS[resolveConversationStatus(thread)]
  const time = relativeTime(activityTime(thread), now)
  const failure =
    status === STATUS.failed && thread.session?.lastError
      ? userFacingErrorText(thread.session.lastError, "")
      : ""
  const { button, isBesideList } = useThreadButton(props, [
    status?.label ?? null,
    failure,
    projectTitle,
    time,
    environmentLabel
  ])
  const behind = use(RowSurfaceContext) === "bg-screen" ? "border-screen" : "border-drawer"
  const hasLastLine = failure !== "" || environmentLabel !== null
  const mark = agent && (
    <ProviderInstanceIcon look={agent} size={14} surface={isBesideList ? "border-subtle-strong" : behind} />
  )
  return (
    <Pressable
      {...button}
      className={joinClasses(
        "gap-1 rounded-xl px-3 py-2.5",
        isBesideList ? "bg-subtle-strong" : "active:bg-subtle"
      )}
    >
      <View className="flex-row items-center gap-1.5">
        {project && <CaseMark project={project} />}
        <RowText className="min-w-0 flex-1 text-xs text-foreground-muted">{projectTitle}</RowText>
        {props.hasQueuedMessages && <Queued />}
        {props.isPinned && <SymbolView name="pin" size={12} tintColorClassName="accent-icon-muted" />}
        <AppText className={joinClasses("text-xs", status?.colour ?? "text-foreground-muted")}>
          {status?.label ?? time}
        </AppText>
      </View>
      <View className="flex-row items-center gap-1.5">
        <AppText numberOfLines={2} className="min-w-0 flex-1 font-orvel-medium text-base">
          {title}
        </AppText>
        {!hasLastLine && mark}
      </View>
      {children}
      {hasLastLine && (
        <View className="flex-row items-center gap-1.5">
          {failure === "" && (
            <EnvironmentMachineSymbol kind={machine} size={11} tintColorClassName="accent-icon-muted" />
          )}
          <RowText
            className={joinClasses(
              "min-w-0 flex-1 text-xs",
              failure === "" ? "text-foreground-muted" : "text-danger-foreground"
            )}
          >
            {failure || environmentLabel}
          </RowText>
          {mark}
        </View>
      )}
    </Pressable>
  )
}

/** A conversation on a shelf: what it is about, and since when it lies there or how long it still sleeps. */
export function SlimThreadRow(props: ThreadCardProps) {
  const { children, now, project, projectTitle, settledAt, thread, title, wakeLabel } = props
  const time = wakeLabel ?? relativeTime(settledAt ?? activityTime(thread), now)
  const { button, isBesideList } = useThreadButton(props, [
    projectTitle,
    wakeLabel === undefined ? time : `${wakeLabel}唤醒`
  ])
  return (
    <Pressable
      {...button}
      className={joinClasses(
        "min-h-13 flex-row items-center gap-1.5 rounded-xl px-3 py-1",
        isBesideList ? "bg-subtle-strong" : "active:bg-subtle"
      )}
    >
      {project && (
        <View className="opacity-40">
          <CaseMark project={project} />
        </View>
      )}
      <View className="min-w-0 flex-1">
        <RowText className={joinClasses("text-sm", !isBesideList && "text-foreground-muted")}>
          {title}
        </RowText>
        {children}
      </View>
      {props.hasQueuedMessages && <Queued />}
      <AppText className="text-xs tabular-nums text-foreground-muted">{time}</AppText>
    </Pressable>
  )
}

import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { memo, type ReactNode } from "react"
import { ActivityIndicator, Pressable, type PressableProps, View } from "react-native"
import {
  activityTime,
  caseConversationSummary,
  formatCaseThreadTime,
  CONVERSATION_STATUS_LABEL,
  conversationRowMarker,
  type ConversationRowMarker,
  conversationRowSubline,
  resolveConversationStatus
} from "../../docket/conversationStatus"
import { useIsBesideList } from "../../frame/navigation/selectedThread"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText, RowText, RowTextWithEnd } from "../../theme/text/AppText"
import { relativeTime } from "../../theme/time/relativeTime"
import { useRowActions } from "../../theme/views/swipe/rowActions"

function Marker({ marker }: { readonly marker: ConversationRowMarker }) {
  switch (marker) {
    case "spinner":
      return <ActivityIndicator size={14} colorClassName="accent-icon-muted" />
    case "attention-dot":
      return <View className="h-2.5 w-2.5 rounded-full bg-send" />
    case "failed":
      return (
        <SymbolView name="exclamationmark.triangle" size={15} tintColorClassName="accent-danger-foreground" />
      )
    default:
      return null
  }
}

/** Shows whether the computer of the conversation is connected. */
function ComputerMark({ isThere }: { readonly isThere: boolean }) {
  return (
    <View className="items-center justify-center">
      <SymbolView
        name="desktopcomputer"
        size={13}
        tintColorClassName={isThere ? "accent-adaptive-emerald-600-400" : "accent-icon-subtle"}
      />
      {!isThere && <View className="absolute h-px w-4 -rotate-45 bg-icon-subtle" />}
    </View>
  )
}

/** What the list knows of a conversation besides its record. */
export interface ConversationSurroundings {
  /** The conversation's own title, or "本案律助" for the one with the case's assistant. */
  readonly title: string
  /** The title of the case. Null in the list of one case. */
  readonly projectTitle: string | null
  /** Null with one computer: there is nothing to tell apart. */
  readonly environmentLabel: string | null
  /** Whether the computer is connected. Undefined while that is unknown, or there is only one computer. */
  readonly isComputerThere?: boolean | undefined
  readonly isPinned: boolean
  readonly hasQueuedMessages: boolean
  /** When a snoozed conversation comes back. */
  readonly wakeLabel?: string | undefined
}

export interface ConversationListRowProps
  extends ConversationSurroundings, Pick<PressableProps, "onLongPress"> {
  readonly accessibilityHint?: string | undefined
  readonly thread: ScopedThreadShell
  readonly now: number
  /** When the conversation was settled, if it is. */
  readonly settledAt?: string | null
  readonly onSelectThread: (thread: ScopedThreadShell) => void
  /** Stands below the row, such as the words that a search has found. */
  readonly children?: ReactNode
}

/** One conversation: what it waits for, what it is about, where it belongs. */
export const ConversationListRow = memo(function ConversationListRow(props: ConversationListRowProps) {
  const { children, environmentLabel, hasQueuedMessages, isPinned, now, projectTitle, thread } = props
  const { accessibilityHint, isComputerThere, onLongPress, onSelectThread, title, wakeLabel } = props
  const time = props.settledAt ?? activityTime(thread)
  const isBesideList = useIsBesideList(thread)
  const status = resolveConversationStatus(thread)
  const isInCase = projectTitle === null
  const summary = caseConversationSummary(thread, hasQueuedMessages)
  const timeOf = isInCase ? formatCaseThreadTime : relativeTime
  const timeLabel = wakeLabel === undefined ? timeOf(time, now) : `${wakeLabel}唤醒`
  const [lead, rest] = isInCase
    ? [summary, ` · ${timeLabel}`]
    : conversationRowSubline({ status, projectTitle, timeLabel, environmentLabel })
  const said = [
    title,
    isPinned && "已置顶",
    hasQueuedMessages && !(isInCase && status === "ready") && "消息已排队等待发送",
    isInCase ? summary : CONVERSATION_STATUS_LABEL[status],
    projectTitle,
    timeLabel,
    !isInCase && environmentLabel && `${environmentLabel}${isComputerThere === false ? " 离线" : ""}`
  ]
  return (
    <Pressable
      accessibilityRole="button"
      aria-current={isBesideList || undefined}
      accessibilityState={{ selected: isBesideList }}
      accessibilityLabel={said.filter(Boolean).join("，")}
      accessibilityHint={accessibilityHint}
      {...useRowActions()}
      onPress={() => onSelectThread(thread)}
      onLongPress={onLongPress}
      className={joinClasses(
        "min-h-16 flex-row items-center pr-4 active:bg-subtle",
        isBesideList && "mx-2 rounded-2xl bg-subtle-strong pr-2"
      )}
    >
      <View className={isBesideList ? "-ml-2 w-9 items-center" : "w-9 items-center"}>
        <Marker marker={conversationRowMarker(status)} />
      </View>
      <View className="min-w-0 flex-1 py-2.5 pr-1.5">
        <RowText className="font-orvel-medium text-base">{title}</RowText>
        <View className="mt-0.5 flex-row items-center gap-1.5">
          {status === "approval" || status === "input" ? (
            // The lawyer can answer right below. First she has to read whose case it is.
            <AppText className="min-w-0 shrink text-sm text-foreground-muted">{lead + rest}</AppText>
          ) : (
            <RowTextWithEnd
              end={rest}
              className={joinClasses(
                "text-sm",
                isInCase && status === "failed" ? "text-danger-foreground" : "text-foreground-muted"
              )}
            >
              {lead}
            </RowTextWithEnd>
          )}
          {!isInCase && isComputerThere !== undefined && <ComputerMark isThere={isComputerThere} />}
        </View>
        {children}
      </View>
      {hasQueuedMessages && (
        <SymbolView name="tray.and.arrow.up" size={14} tintColorClassName="accent-icon-muted" />
      )}
      {isPinned && <SymbolView name="pin" size={14} tintColorClassName="accent-icon-subtle" />}
    </Pressable>
  )
})

import { memo, type ReactElement } from "react"
import { Pressable, View } from "react-native"
import { FilesAt } from "../markdown/media/MarkdownFilesProvider"
import { useDeliveryText, useIsGoingOut } from "../outbox/delivery/useDeliveryText"
import type { QueuedThreadMessage } from "../outbox/queue/queuedThreadMessage"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import type { MessageEntry } from "./entries/feedEntry"
import { isPlanEntry } from "./entries/proposedPlans"
import { AssistantMessage } from "./replies/AssistantMessage"
import { PlanMessage } from "./replies/PlanMessage"
import { UserMessage } from "./replies/UserMessage"
import type {
  AgentSpawnRow,
  ThreadFeedRow as FeedRow,
  TurnFoldRow,
  TurnNoticeRow
} from "./rows/threadFeedRow"
import { isContextCompactionActivityGroup } from "./rows/turnRows"
import { ThreadAgentSpawnCard } from "./steps/ThreadAgentSpawnCard"
import { ThreadDisclosureChevron } from "./steps/ThreadDisclosureChevron"
import { ThreadThinkingRow } from "./steps/ThreadThinkingRow"
import { ThreadWorkGroupToggle } from "./steps/ThreadWorkGroupToggle"
import { ThreadWorkLogRow } from "./steps/ThreadWorkLogRow"
import type { WorkStepsSheetTarget } from "./steps/workSteps"

interface PendingMarkProps {
  readonly message: QueuedThreadMessage
  readonly onEdit: (() => void) | undefined
}

/** Says below a message that it has not reached its thread, and offers to change it. */
function PendingMark({ message, onEdit }: PendingMarkProps) {
  const text = useDeliveryText(message, "待发送")
  return (
    <AfterAMoment>
      <View className="flex-row items-center justify-end gap-3">
        <AppText className="text-xs text-foreground-muted">{text}</AppText>
        {/* The message's own menu opens only for a finger that holds it. */}
        {onEdit !== undefined && (
          <Pressable accessibilityRole="button" hitSlop={14} onPress={onEdit} className="active:opacity-50">
            <AppText className="text-xs underline">编辑</AppText>
          </Pressable>
        )}
      </View>
    </AfterAMoment>
  )
}

interface OwnMessageProps extends MessageEntry, Pick<ThreadFeedActions, "onTakeBack"> {}

function OwnMessage({ acknowledged = false, message, onTakeBack, pendingMessage }: OwnMessageProps) {
  const waiting = acknowledged ? undefined : pendingMessage
  const isGoingOut = useIsGoingOut(waiting?.messageId)
  const onEdit =
    waiting === undefined || waiting.creation !== undefined || isGoingOut
      ? undefined
      : () => onTakeBack(waiting)
  return (
    <View className="gap-1">
      <UserMessage message={message} queuedAttachments={pendingMessage?.attachments} onEdit={onEdit} />
      {waiting !== undefined && <PendingMark message={waiting} onEdit={onEdit} />}
    </View>
  )
}

const TOUCH = { top: 4, bottom: 4 }

function FoldLine({
  row: { expanded, label },
  onToggle
}: {
  readonly row: TurnFoldRow
  readonly onToggle: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      aria-expanded={expanded}
      hitSlop={TOUCH}
      onPress={onToggle}
      className="min-h-[42px] flex-row items-center gap-1.5 border-b border-border-subtle active:opacity-70"
    >
      <AppText className="shrink text-sm text-foreground-muted">{label}</AppText>
      <ThreadDisclosureChevron expanded={expanded} collapsedDirection="right" size={13} />
    </Pressable>
  )
}

function NoticeLine({ row: { hasFailed, label } }: { readonly row: TurnNoticeRow }) {
  return (
    <View className="min-h-[42px] flex-row items-center gap-2 border-b border-border-subtle py-2">
      {hasFailed && (
        <SymbolView
          name="exclamationmark.triangle"
          size={14}
          tintColorClassName="accent-adaptive-rose-600-400"
        />
      )}
      <AppText className="min-w-0 flex-1 text-sm text-foreground-muted">{label}</AppText>
    </View>
  )
}

/** Marks the place where the agent's memory was full. From there on it only has a summary of everything above. */
function Divider({ summary }: { readonly summary: string }) {
  return (
    <View
      accessible
      accessibilityRole="text"
      accessibilityLabel={summary}
      className="flex-row items-center gap-3 py-2"
    >
      <View className="h-px flex-1 bg-border" />
      <SymbolView
        name="arrow.down.right.and.arrow.up.left"
        size={13}
        tintColorClassName="accent-icon-subtle"
      />
      <AppText numberOfLines={1} className="shrink text-sm text-foreground-muted">
        {summary}
      </AppText>
      <View className="h-px flex-1 bg-border" />
    </View>
  )
}

/** What rows can call. The functions stay the same while the feed is shown, so that no row is drawn again for them. */
export interface ThreadFeedActions {
  readonly onToggleTurn: (row: TurnFoldRow) => void
  readonly onToggleAgents: (row: AgentSpawnRow) => void
  readonly onOpenSteps: (target: WorkStepsSheetTarget) => void
  /** Puts a waiting message back into the field, to be edited there. */
  readonly onTakeBack: (message: QueuedThreadMessage) => void
}

interface ThreadFeedRowProps extends ThreadFeedActions {
  readonly entry: FeedRow
}

/** One row of the feed. It is only drawn again when `entry` is another object. */
export const ThreadFeedRow = memo(function ThreadFeedRow(props: ThreadFeedRowProps): ReactElement {
  const { entry, onOpenSteps, onTakeBack, onToggleAgents, onToggleTurn } = props
  switch (entry.type) {
    case "message":
      return (
        <FilesAt time={entry.message.createdAt}>
          {entry.message.role === "user" ? (
            <OwnMessage {...entry} onTakeBack={onTakeBack} />
          ) : isPlanEntry(entry) ? (
            <PlanMessage message={entry.message} />
          ) : (
            <AssistantMessage message={entry.message} />
          )}
        </FilesAt>
      )
    case "work-toggle":
      return (
        <ThreadWorkGroupToggle
          row={entry}
          onPress={() => onOpenSteps({ kind: "group", groupId: entry.groupId })}
        />
      )
    case "activity-group": {
      const [step] = entry.activities
      if (isContextCompactionActivityGroup(entry)) return <Divider summary={step!.summary} />
      return <ThreadWorkLogRow row={step!} onPress={() => onOpenSteps({ kind: "row", rowId: step!.id })} />
    }
    case "agent-spawn":
      return <ThreadAgentSpawnCard row={entry} onToggle={() => onToggleAgents(entry)} />
    case "turn-fold":
      return <FoldLine row={entry} onToggle={() => onToggleTurn(entry)} />
    case "turn-notice":
      return <NoticeLine row={entry} />
    case "thinking":
      return <ThreadThinkingRow />
  }
})

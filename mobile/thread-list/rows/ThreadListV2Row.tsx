import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import { type ComponentProps, memo } from "react"
import { useIsBesideList } from "../../frame/navigation/selectedThread"
import { contextMenu, type MenuPoint } from "../../platform/screen/contextMenu"
import { haptics } from "../../platform/screen/haptics"
import { ThreadCardPendingRequest } from "../../feed/requests/ThreadCardPendingRequest"
import { useSwipe } from "../../theme/views/swipe/swipeContext"
import type { SwipeAction, SwipePlan } from "../../theme/views/swipe/swipeRules"
import { SwipeRow } from "../../theme/views/swipe/SwipeRow"
import { ROW_LEAVES } from "../actions/leavingThreads"
import { archiveThread, settleThread, unsettleThread, unsnoozeThread } from "../actions/threadListActions"
import type { ThreadSearchMatch } from "../list/useThreadSearch"
import { rowId } from "../order/threadMoves"
import { resolveSettledThreadTimestamp } from "../order/threadOrder"
import type { ThreadListV2Item } from "../sections/threadSections"
import { resolveConversationStatus } from "../status/conversationStatus"
import { ConversationListRow, type ConversationSurroundings } from "./ConversationListRow"
import { type PrimarySwipe, resolveThreadListV2SwipeActions, rowAbilities, swipeHint } from "./threadMenu"
import { ThreadSearchMatchExcerpt } from "./ThreadSearchMatchExcerpt"

/** Which menu of which row, and where it was asked for. */
export interface RowMenuRequest {
  readonly item: ThreadListV2Item
  readonly at: MenuPoint
  readonly menu: "all" | "snooze"
}

interface ThreadListV2RowProps extends ConversationSurroundings {
  readonly item: ThreadListV2Item
  readonly now: string
  readonly capabilities: ExecutionEnvironmentCapabilities | undefined
  readonly searchMatch: ThreadSearchMatch | undefined
  readonly searchQuery: string
  readonly isLeaving: boolean
  readonly onSelectThread: (thread: ScopedThreadShell) => void
  readonly onOpenMenu: (request: RowMenuRequest) => void
}

const PRIMARY: Readonly<
  Record<
    Exclude<PrimarySwipe, null>,
    Pick<SwipeAction, "icon" | "label"> & {
      readonly spoken: string
      readonly run: (thread: ScopedThreadShell) => Promise<boolean>
    }
  >
> = {
  settle: { label: "收起", icon: "checkmark", spoken: "收起", run: settleThread },
  unsettle: { label: "取消收起", icon: "arrow.uturn.backward", spoken: "取消收起", run: unsettleThread },
  unsnooze: { label: "唤醒", icon: "clock", spoken: "立即唤醒", run: unsnoozeThread },
  archive: { label: "归档", icon: "archivebox", spoken: "归档", run: archiveThread }
}

/** What the agent waits for, unless it stands beside the list already. */
function PendingRequest(props: ComponentProps<typeof ThreadCardPendingRequest>) {
  const { environmentId, threadId } = props.thread
  return !useIsBesideList({ environmentId, id: threadId }) && <ThreadCardPendingRequest {...props} />
}

/** A conversation with its actions, which a swipe and a menu offer. */
export const ThreadListV2Row = memo(function ThreadListV2Row(props: ThreadListV2RowProps) {
  const { capabilities, isLeaving, item, now, onOpenMenu, onSelectThread, searchMatch, searchQuery } = props
  const { thread } = item
  const swipe = useSwipe()
  const status = resolveConversationStatus(thread)
  const swipeActions = (moment: string) =>
    resolveThreadListV2SwipeActions(item, thread, rowAbilities(capabilities, thread), moment)

  const planNow = (): SwipePlan => {
    const { primary, secondary } = swipeActions(new Date().toISOString())
    const { icon, label, run, spoken } = PRIMARY[primary ?? "settle"]
    return {
      primary: primary && {
        icon,
        label,
        accessibilityLabel: `${spoken}${thread.title}`,
        onPress: () => void run(thread)
      },
      secondary: secondary && {
        icon: "clock",
        label: "暂停",
        accessibilityLabel: `选择暂停${thread.title}的时间`,
        onPress: (at) => onOpenMenu({ item, at, menu: "snooze" })
      }
    }
  }
  const openMenu = (at: MenuPoint) => {
    swipe?.close()
    onOpenMenu({ item, at, menu: "all" })
  }
  return (
    <SwipeRow
      {...contextMenu(openMenu)}
      id={rowId(thread)}
      planNow={planNow}
      leaving={isLeaving ? ROW_LEAVES : null}
    >
      <ConversationListRow
        thread={thread}
        now={Date.parse(now)}
        settledAt={item.variant === "slim" && !item.snoozed ? resolveSettledThreadTimestamp(thread) : null}
        title={props.title}
        projectTitle={props.projectTitle}
        environmentLabel={props.environmentLabel}
        isComputerThere={props.isComputerThere}
        hasQueuedMessages={props.hasQueuedMessages}
        wakeLabel={props.wakeLabel}
        isPinned={props.isPinned}
        accessibilityHint={swipeHint(swipeActions(now))}
        onSelectThread={(selected) => {
          // A tap that closes an open row opens nothing.
          if (!swipe?.close()) onSelectThread(selected)
        }}
        onLongPress={({ nativeEvent: { pageX, pageY } }) => {
          void haptics.impact("medium").catch(() => undefined)
          openMenu({ x: pageX, y: pageY })
        }}
      >
        {searchMatch && <ThreadSearchMatchExcerpt match={searchMatch} query={searchQuery} />}
      </ConversationListRow>
      {(status === "approval" || status === "input") && (
        <PendingRequest
          thread={{ environmentId: thread.environmentId, threadId: thread.id }}
          mode={status}
          onOpenThread={() => onSelectThread(thread)}
        />
      )}
    </SwipeRow>
  )
})

import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import { type ComponentProps, type ComponentType, memo, useState } from "react"
import { resolveConversationStatus } from "../../docket/conversationStatus"
import { resolveSettledThreadTimestamp } from "../../docket/threadOrder"
import { ThreadCardPendingRequest } from "../../feed/requests/ThreadCardPendingRequest"
import { useIsBesideList } from "../../frame/navigation/selectedThread"
import { contextMenu, type MenuPoint } from "../../platform/screen/contextMenu"
import { haptics } from "../../platform/screen/haptics"
import { useAlarm } from "../../theme/time/useAlarm"
import { useSwipe } from "../../theme/views/swipe/swipeContext"
import { SwipeRow } from "../../theme/views/swipe/SwipeRow"
import type { SwipePlan } from "../../theme/views/swipe/swipeRules"
import { THREAD_ACTIONS } from "../actions/threadActionTable"
import { ROW_LEAVES } from "../changes/leavingThreads"
import type { ThreadSearchMatch } from "../list/useThreadSearch"
import { rowId } from "../order/threadMoves"
import { resolveThreadListV2SnoozeGateExpiryMs } from "../sections/snooze"
import type { ThreadListV2Item } from "../sections/threadSections"
import {
  ConversationListRow,
  type ConversationListRowProps,
  type ConversationSurroundings
} from "./ConversationListRow"
import { resolveThreadListV2SwipeActions, rowAbilities, swipeHint } from "./threadMenu"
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
  /** The part that opens the conversation, where it looks another way than in most lists. */
  readonly Face?: ComponentType<ConversationListRowProps> | undefined
}

/** The moment for which the row is drawn: the list's minute, and the one in which the conversation can be snoozed again. */
const useSnoozeGate = (thread: ScopedThreadShell, minute: string): string => {
  const [openedAt, setOpenedAt] = useState("")
  const now = openedAt > minute ? openedAt : minute
  const opensAt = resolveThreadListV2SnoozeGateExpiryMs(thread, { now })
  useAlarm(opensAt === null ? null : new Date(opensAt).toISOString(), () =>
    setOpenedAt(new Date().toISOString())
  )
  return now
}

/** What the agent waits for, unless it stands beside the list already. */
function PendingRequest(props: ComponentProps<typeof ThreadCardPendingRequest>) {
  const { environmentId, threadId } = props.thread
  return !useIsBesideList({ environmentId, id: threadId }) && <ThreadCardPendingRequest {...props} />
}

/** A conversation with its actions, which a swipe and a menu offer. */
export const ThreadListV2Row = memo(function ThreadListV2Row(props: ThreadListV2RowProps) {
  const { capabilities, isLeaving, item, onOpenMenu, onSelectThread, searchMatch, searchQuery } = props
  const { Face = ConversationListRow } = props
  const { thread } = item
  const now = useSnoozeGate(thread, props.now)
  const swipe = useSwipe()
  const status = resolveConversationStatus(thread)
  const swipeActions = (moment: string) =>
    resolveThreadListV2SwipeActions(item, thread, rowAbilities(capabilities, thread), moment)

  const planNow = (): SwipePlan =>
    swipeActions(new Date().toISOString()).map((id) => {
      const { icon, label, run, spoken } = THREAD_ACTIONS[id]
      return {
        icon,
        label,
        accessibilityLabel: spoken?.(thread.title) ?? label + thread.title,
        onPress: (at) => (run === null ? onOpenMenu({ item, at, menu: "snooze" }) : void run(thread)),
        onlyByButton: run === null
      }
    })
  const openMenu = (at: MenuPoint) => {
    swipe?.letGo()
    onOpenMenu({ item, at, menu: "all" })
  }
  return (
    <SwipeRow
      {...contextMenu(openMenu)}
      id={rowId(thread)}
      planNow={planNow}
      leaving={isLeaving ? ROW_LEAVES : null}
    >
      <Face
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
      </Face>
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

import { withFields } from "@quarnix/client-runtime/state/reuseUnchanged"
import type { MessageEntry, ThreadFeedEntry } from "../entries/feedEntry"
import { isEmptyMessage } from "../entries/threadFeed"
import { activityGroupRows } from "./groupRows"
import { shouldShowThinkingRow } from "./thinkingRow"
import {
  LIVE_ACTIVITY_ROW_ID,
  type ThinkingRow,
  type ThreadFeedRow,
  type TurnFoldRow,
  type TurnNoticeRow
} from "./threadFeedRow"
import {
  deriveThreadFeedTurnRows,
  isContextCompactionActivityGroup,
  type TurnFold,
  type TurnNotice,
  type TurnTimes,
  unsettledTurnId
} from "./turnRows"

export interface ThreadFeedSituation extends TurnTimes {
  readonly feed: ReadonlyArray<ThreadFeedEntry>
  /** When the agent's present work began, or null while it does nothing. */
  readonly activeWorkStartedAt: string | null
  readonly expandedTurnIds: ReadonlySet<string>
  /** The ids of the rows whose agents are listed. */
  readonly expandedAgentSpawnIds: ReadonlySet<string>
}

/** Returns the row that an entry had before, if the new one says the same. */
const reusing = <Row extends ThreadFeedRow>() => {
  const made = new WeakMap<object, Row>()
  return (at: object, row: Row): Row => {
    const before = made.get(at)
    const next = before === undefined ? row : withFields(before, row)
    made.set(at, next)
    return next
  }
}

const reuseFold = reusing<TurnFoldRow>()
const reuseNotice = reusing<TurnNoticeRow>()
const reuseThinking = reusing<ThinkingRow>()
const THINKING = {}

const foldRow = ({ folded, label, turnId }: TurnFold, expanded: boolean): TurnFoldRow => {
  const [first] = folded
  const { createdAt } = first!
  return reuseFold(first!, {
    type: "turn-fold",
    id: `turn-fold:${turnId}`,
    createdAt,
    turnId,
    label,
    expanded
  })
}

const noticeRow = ({ after, createdAt, hasFailed, label, turnId }: TurnNotice): TurnNoticeRow =>
  reuseNotice(after, {
    type: "turn-notice",
    id: `turn-notice:${turnId}`,
    createdAt,
    turnId,
    label,
    hasFailed
  })

/** Makes the ids unique. Two runs begin with the same call if the agent reports more of it after its end. */
const withOwnIds = (rows: ReadonlyArray<ThreadFeedRow>): ReadonlyArray<ThreadFeedRow> => {
  const seen = new Map<string, number>()
  return rows.map((row) => {
    const id = row.type === "work-toggle" ? row.groupId : row.id
    const count = (seen.get(id) ?? 0) + 1
    seen.set(id, count)
    return count === 1 ? row : repeated(row, count)
  })
}

const repeatedRows = new WeakMap<ThreadFeedRow, ThreadFeedRow>()
const repeated = (row: ThreadFeedRow, count: number): ThreadFeedRow => {
  const id = row.id === LIVE_ACTIVITY_ROW_ID ? row.id : `${row.id}:${count}`
  const before = repeatedRows.get(row)
  if (before?.id === id) return before
  const own = row.type === "work-toggle" ? { ...row, id, groupId: `${row.groupId}:${count}` } : { ...row, id }
  repeatedRows.set(row, own)
  return own
}

const isPending = (entry: ThreadFeedEntry) => entry.type === "message" && entry.pendingMessage !== undefined
const isQueued = (entry: ThreadFeedEntry) => isPending(entry) && !("acknowledged" in entry)

const rowsOfEntries = (
  entries: ReadonlyArray<ThreadFeedEntry>,
  turnAtWork: string | null,
  { expandedAgentSpawnIds, expandedTurnIds, ...times }: ThreadFeedSituation
): Array<ThreadFeedRow> => {
  const last = entries.findLast((entry) => entry.type !== "message" || !isEmptyMessage(entry.message))
  const { folds, notices } = deriveThreadFeedTurnRows(entries, times)
  const foldAt = new Map(folds.map((fold) => [fold.folded[0]!, fold]))
  const hidden = new Set(folds.flatMap(({ folded, turnId }) => (expandedTurnIds.has(turnId) ? [] : folded)))
  const rows: Array<ThreadFeedRow> = []
  for (const entry of entries) {
    const fold = foldAt.get(entry)
    if (fold !== undefined) rows.push(foldRow(fold, expandedTurnIds.has(fold.turnId)))
    if (!hidden.has(entry)) {
      if (entry.type === "message" || isContextCompactionActivityGroup(entry)) rows.push(entry)
      else {
        const isAtWork = turnAtWork !== null && entry.turnId === turnAtWork
        const moment = { isAtWork, isTail: isAtWork && entry === last }
        rows.push(...activityGroupRows(entry, moment, expandedAgentSpawnIds))
      }
    }
    for (const notice of notices) if (notice.after === entry) rows.push(noticeRow(notice))
  }
  return rows
}

/** What a feed draws. A row about which nothing has changed is the same object as before. */
export const deriveThreadFeedPresentation = (
  situation: ThreadFeedSituation
): ReadonlyArray<ThreadFeedRow> => {
  const { activeWorkStartedAt, feed, latestTurn } = situation
  const turnAtWork = activeWorkStartedAt === null ? null : unsettledTurnId(latestTurn)
  const held = feed.filter((entry) => !isPending(entry))
  const rows = rowsOfEntries(held, turnAtWork, situation)
  const showsWork = rows.some(
    (row) =>
      (row.type === "work-toggle" && row.shimmer) ||
      (row.type === "agent-spawn" && row.turnId === turnAtWork && row.summary.tone === "working")
  )
  const isThinking = !showsWork && shouldShowThinkingRow(held, latestTurn, activeWorkStartedAt)

  // Messages that the thread does not hold yet stand below all others. "思考中" stands above those that the computer does not
  // have yet.
  const pending = feed.filter(isPending) as ReadonlyArray<MessageEntry>
  rows.push(...pending.filter((entry) => !isQueued(entry)))
  if (isThinking && activeWorkStartedAt !== null) {
    rows.push(
      reuseThinking(THINKING, {
        type: "thinking",
        id: LIVE_ACTIVITY_ROW_ID,
        createdAt: activeWorkStartedAt,
        turnId: turnAtWork
      })
    )
  }
  rows.push(...pending.filter(isQueued))
  return withOwnIds(rows)
}

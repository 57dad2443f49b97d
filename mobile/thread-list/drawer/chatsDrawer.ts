import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { caseEntryKey, type CaseListEntry } from "../../docket/caseListEntries"
import { activityTime, resolveConversationStatus } from "../../docket/conversationStatus"
import { timeOf } from "../../docket/threadOrder"
import { localDateKey, localDayNumber, shortSlashedDay } from "../../theme/time/calendarDate"
import { relativeTime } from "../../theme/time/relativeTime"

// The drawer lists every conversation, by its case or by its day. It keeps no order of its own.

const CHATS_DRAWER_MAX_WIDTH = 340
/** The part of the window that the drawer never covers. */
const CHATS_DRAWER_WINDOW_MARGIN = 56

/** How many conversations of a case show before the rest is asked for. */
const CHATS_DRAWER_GROUP_PREVIEW = 3

export const chatsDrawerWidth = (windowWidth: number, rightInset = 0): number =>
  Math.max(0, Math.min(CHATS_DRAWER_MAX_WIDTH + rightInset, windowWidth - CHATS_DRAWER_WINDOW_MARGIN))

interface ChatsDrawerActiveGroup<Entry extends CaseListEntry> {
  readonly key: string
  readonly entry: Entry
  readonly total: number
  readonly visible: ReadonlyArray<ScopedThreadShell>
  readonly hiddenCount: number
}

const waitsForUser = (thread: ScopedThreadShell) =>
  ["approval", "input"].includes(resolveConversationStatus(thread))

/**
 * The cases that have matching conversations. Each shows the latest of these and all that wait for the user. In a search, or
 * once the user has opened the case, it shows all of them.
 */
export const buildActiveGroups = <Entry extends CaseListEntry>({
  entries,
  expandedKeys,
  isFound,
  isSearched,
  threads
}: {
  readonly entries: ReadonlyArray<Entry>
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly isFound: (thread: ScopedThreadShell) => boolean
  readonly isSearched: boolean
  readonly expandedKeys: ReadonlySet<string>
}): ReadonlyArray<ChatsDrawerActiveGroup<Entry>> => {
  const byCase = Map.groupBy(
    threads.filter((thread) => thread.archivedAt === null && isFound(thread)),
    caseEntryKey
  )
  return entries.flatMap((entry) => {
    const key = caseEntryKey(entry)
    const found = (byCase.get(key) ?? []).toSorted(
      (a, b) => timeOf(activityTime(b)) - timeOf(activityTime(a))
    )
    if (found.length === 0) return []
    const showsAll = isSearched || expandedKeys.has(key)
    const visible = found.filter(
      (thread, place) => showsAll || place < CHATS_DRAWER_GROUP_PREVIEW || waitsForUser(thread)
    )
    return [{ key, entry, total: found.length, visible, hiddenCount: found.length - visible.length }]
  })
}

export type Day = "today" | "yesterday" | "earlier"

const recentDayBucket = (time: string, now: number): Day => {
  const moment = Date.parse(time)
  if (Number.isNaN(moment)) return "earlier"
  const daysAgo = localDayNumber(now) - localDayNumber(moment)
  if (daysAgo <= 0) return "today"
  return daysAgo === 1 ? "yesterday" : "earlier"
}

const DAY_LABELS = { today: "今天", yesterday: "昨天", earlier: "更早" } as const

export const groupRecentByDay = <Item>(
  items: ReadonlyArray<Item>,
  timeOfItem: (item: Item) => string,
  now: number
) => {
  const days = Map.groupBy(items, (item) => recentDayBucket(timeOfItem(item), now))
  return (["today", "yesterday", "earlier"] as const).flatMap((key) => {
    const found = days.get(key)
    return found === undefined ? [] : [{ key, label: DAY_LABELS[key], items: found }]
  })
}

/** How long ago it was today, "昨天", or else a short date. */
export const formatRecentThreadTime = (time: string, now: number): string => {
  const moment = Date.parse(time)
  const day = recentDayBucket(time, now)
  if (Number.isNaN(moment) || day === "today") return relativeTime(time, now)
  if (day === "yesterday") return DAY_LABELS.yesterday
  return shortSlashedDay(localDateKey(new Date(moment)), localDateKey(new Date(now)))
}

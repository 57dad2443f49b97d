import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { toSortableTimestamp } from "@quarnix/client-runtime/state/threads/sortableTimestamp"
import { compareText } from "@quarnix/shared/compareText"

/** A moment that cannot be read lies before all others. */
export const timeOf = (time: string | null | undefined): number => toSortableTimestamp(time) ?? 0

/** When a conversation was done with: when the user said so, else when anything last happened in it. */
export const resolveSettledThreadTimestamp = (thread: ScopedThreadShell): string | null => {
  const { latestTurn, latestUserMessageAt, settledAt, updatedAt } = thread
  if (settledAt && toSortableTimestamp(settledAt) !== null) return settledAt
  const { completedAt, requestedAt, startedAt } = latestTurn ?? {}
  let latest: string | null = null
  for (const time of [latestUserMessageAt, requestedAt, startedAt, completedAt]) {
    const moment = toSortableTimestamp(time)
    if (time && moment !== null && moment > (toSortableTimestamp(latest) ?? -Infinity)) latest = time
  }
  return latest ?? (toSortableTimestamp(updatedAt) === null ? null : updatedAt)
}

const byName = (a: ScopedThreadShell, b: ScopedThreadShell) =>
  compareText(a.id, b.id) || compareText(a.environmentId, b.environmentId)

/** Reads the time of each thread once, not at every comparison. */
const newestFirst = (
  threads: ReadonlyArray<ScopedThreadShell>,
  momentOf: (thread: ScopedThreadShell) => number
): ReadonlyArray<ScopedThreadShell> => {
  const times = new Map(threads.map((thread) => [thread, momentOf(thread)]))
  return threads.toSorted((a, b) => times.get(b)! - times.get(a)! || byName(a, b))
}

const byKey =
  (keyOf: (thread: ScopedThreadShell) => string) => (a: ScopedThreadShell, b: ScopedThreadShell) =>
    compareText(keyOf(a), keyOf(b)) || byName(a, b)

/** Pinned conversations to which the user has given a place come first, then the others, newest first. */
export const sortPinnedThreadsByOrderKey = (
  threads: ReadonlyArray<ScopedThreadShell>
): ReadonlyArray<ScopedThreadShell> => [
  ...threads.filter(({ pinOrderKey }) => pinOrderKey).toSorted(byKey(({ pinOrderKey }) => pinOrderKey ?? "")),
  ...newestFirst(
    threads.filter(({ pinOrderKey }) => !pinOrderKey),
    ({ createdAt }) => timeOf(createdAt)
  )
]

/** New and reopened conversations come first, then those to which the user has given a place. */
export const sortActiveThreadsByOrderKey = (
  threads: ReadonlyArray<ScopedThreadShell>
): ReadonlyArray<ScopedThreadShell> => [
  ...newestFirst(
    threads.filter(({ activeOrderKey }) => !activeOrderKey),
    ({ createdAt, unsettledAt }) => Math.max(timeOf(createdAt), timeOf(unsettledAt))
  ),
  ...threads
    .filter(({ activeOrderKey }) => activeOrderKey)
    .toSorted(byKey(({ activeOrderKey }) => activeOrderKey ?? ""))
]

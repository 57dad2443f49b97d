import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { isLater, threadRaisedHandWhileSnoozed } from "./snooze"

/** When a snoozed conversation came back: because of what has happened in it, or by itself. Null if it has not. */
export const threadWokeAt = (thread: ScopedThreadShell, { now }: { readonly now: string }): string | null => {
  const { latestTurn, session, snoozedAt, snoozedUntil } = thread
  if (!snoozedUntil || Number.isNaN(Date.parse(snoozedUntil))) return null
  if (!threadRaisedHandWhileSnoozed(thread)) return isLater(snoozedUntil, now) ? null : snoozedUntil
  if (latestTurn?.state === "completed" && isLater(latestTurn.completedAt, snoozedAt))
    return latestTurn.completedAt
  return session?.updatedAt ?? snoozedAt ?? null
}

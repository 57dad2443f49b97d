import type { ThreadFeedEntry } from "../entries/feedEntry"
import type { KnownTurn } from "../entries/ownQuestions"

/** Whether nothing in the feed shows yet that the agent is at work. */
export const shouldShowThinkingRow = (
  feed: ReadonlyArray<ThreadFeedEntry>,
  latestTurn: KnownTurn | null,
  activeWorkStartedAt: string | null
): boolean => {
  if (activeWorkStartedAt === null) return false
  if (latestTurn === null) return true
  const { completedAt, state, turnId } = latestTurn
  if (completedAt !== null && state !== "running") return false
  const shown = feed.findLast((entry) =>
    entry.type === "message"
      ? entry.message.role === "assistant" &&
        entry.message.turnId === turnId &&
        entry.message.text.trim() !== ""
      : entry.turnId === turnId &&
        entry.activities.some(
          ({ lifecycleStatus, workEntry }) =>
            workEntry.veskora?.kind === "thought" && lifecycleStatus === "inProgress"
        )
  )
  return shown === undefined
}

import type {
  OrchestrationThread,
  OrchestrationThreadDetailSnapshot,
  OrchestrationThreadDetailWindow
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { Orchestration } from "./orchestration.ts"

/** The user's messages begin the turns of a thread: these are their places in the list. */
const turnStarts = ({ messages }: OrchestrationThread): ReadonlyArray<number> =>
  messages.flatMap(({ role }, index) => (role === "user" ? [index] : []))

/**
 * Activities and plans of turns without a message lie with the messages of their time. A question's `updatedAt` is when the
 * computer heard it: the clock of the phone may be wrong.
 */
const isWithin = (from: string | undefined, to: string | undefined) => (at: string) =>
  (from === undefined || at >= from) && (to === undefined || at < to)

/**
 * The newest `turnLimit` turns of a thread, or those before the cursor of an earlier page: all of it without either.
 * A cursor is the id of the oldest message that the client holds.
 */
export const threadPage = (
  orchestration: Orchestration,
  threadId: string,
  { turnLimit, beforeCursor }: OrchestrationThreadDetailWindow
): OrchestrationThreadDetailSnapshot | undefined => {
  const thread = orchestration.threads.get(threadId)
  if (thread === undefined) return undefined
  const snapshotSequence = orchestration.sequence
  if (turnLimit === undefined && beforeCursor === undefined) return { snapshotSequence, thread }

  const { messages } = thread
  const cursor = messages.findIndex(({ id }) => id === beforeCursor)
  // Whatever the cursor named is gone: so is all that lay before it.
  const end = beforeCursor === undefined ? messages.length : Math.max(cursor, 0)
  const starts = turnStarts(thread).filter((index) => index < end)
  const start = turnLimit === undefined || starts.length <= turnLimit ? 0 : (starts.at(-turnLimit) ?? 0)

  const page = messages.slice(start, end)
  const turns = new Set<string | null>(page.flatMap(({ turnId }) => turnId ?? []))
  const inTime = isWithin(
    start === 0 ? undefined : messages[start]?.updatedAt,
    end === messages.length ? undefined : messages[end]?.updatedAt
  )
  const belongs = (entry: { readonly turnId: string | null; readonly createdAt: string }) =>
    entry.turnId === null ? inTime(entry.createdAt) : turns.has(entry.turnId) || inTime(entry.createdAt)
  return {
    snapshotSequence,
    thread: {
      ...thread,
      messages: page,
      activities: thread.activities.filter(belongs),
      proposedPlans: thread.proposedPlans.filter(belongs),
      checkpoints: thread.checkpoints.filter(
        ({ completedAt, turnId }) => turns.has(turnId) || inTime(completedAt)
      )
    },
    page: {
      beforeCursor: start === 0 ? null : (messages[start]?.id ?? null),
      hasMore: start > 0,
      snapshotSequence,
      threadSequence: orchestration.threadSequence(threadId)
    }
  }
}

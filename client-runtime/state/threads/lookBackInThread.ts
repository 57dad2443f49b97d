import type { ThreadId } from "@quarnix/contracts/identifiers"
import {
  ORCHESTRATION_WS_METHODS,
  type OrchestrationGetSnapshotError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Stream from "effect/Stream"
import { currentSession, request, runStream } from "../../rpc/environmentRpc.ts"

const FIRST_TURNS = 20
/** So many times as far back as before, each time. */
const FURTHER = 4
/** By so much a computer's clock may have been set while the thread went on. */
const DAY_MS = 86_400_000
const SILENT_AFTER = "30 seconds"

interface LookBackInput {
  readonly threadId: ThreadId
  /** When something last happened in the thread before, by the computer's own clock. Absent to look through all of it. */
  readonly after: string | undefined
  /** Absent where only the thread itself is wanted. */
  readonly isWanted: ((thread: OrchestrationThread) => boolean) | undefined
}

/** Whether the turns that are held begin clearly before. The times of users' messages come from any device. */
const beginsBefore = ({ messages }: OrchestrationThread, after: string | undefined): boolean =>
  after !== undefined &&
  messages.some(
    ({ role, updatedAt }) => role !== "user" && Date.parse(updatedAt) < Date.parse(after) - DAY_MS
  )

/**
 * A computer answers alike for a thread that was deleted long ago and for one that it cannot read at the moment. Only the
 * first kind is missing in its archive, too.
 */
const withoutArchived = Effect.fnUntraced(function* (
  threadId: ThreadId,
  refusal: OrchestrationGetSnapshotError
) {
  const archive = yield* Effect.option(request(ORCHESTRATION_WS_METHODS.getArchivedShellSnapshot, {}))
  const isMissing = Option.exists(archive, ({ threads }) => threads.every(({ id }) => id !== threadId))
  return yield* isMissing ? refusal : new Cause.NoSuchElementError("The computer cannot read the thread now.")
})

/**
 * Asks the computer whether something stands in a thread, from its newest turns back to where it cannot be any more. What
 * screens hold of the thread is neither used nor changed. Null when the thread was deleted; it fails while the computer
 * does not say, and with the computer's refusal where the thread is not archived either.
 */
export const lookBackInThread = Effect.fn("EnvironmentThreads.lookBack")(
  function* ({ after, isWanted, threadId }: LookBackInput) {
    const { initialConfig } = yield* currentSession
    const sendsPages = Option.exists(
      yield* Effect.option(initialConfig),
      (config) => config.threadSnapshotPagination === true
    )
    for (let turnLimit = FIRST_TURNS; ; turnLimit *= FURTHER) {
      const input = { threadId, ...(sendsPages && { turnLimit }) }
      const first = Option.getOrUndefined(
        yield* Stream.runHead(runStream(ORCHESTRATION_WS_METHODS.subscribeThread, input))
      )
      if (first?.kind === "event" && first.event.type === "thread.deleted") return null
      if (first?.kind !== "snapshot")
        return yield* new Cause.NoSuchElementError("The computer sent no thread.")
      const { page, thread } = first.snapshot
      const isThere = isWanted?.(thread) === true
      const isEnough = isWanted === undefined || page?.hasMore !== true || beginsBefore(thread, after)
      if (isThere || isEnough) return { thread, isThere }
    }
  },
  (look, { threadId }) =>
    look.pipe(
      Effect.catchTag("OrchestrationGetSnapshotError", (refusal) => withoutArchived(threadId, refusal)),
      Effect.timeout(SILENT_AFTER)
    )
)

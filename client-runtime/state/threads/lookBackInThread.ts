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
/** Each further question goes this many times as far back as the one before. */
const FURTHER = 4
/** A computer's clock may have been set while the thread went on. Up to a day is allowed for. */
const DAY_MS = 86_400_000
const SILENT_AFTER = "30 seconds"

interface LookBackInput {
  readonly threadId: ThreadId
  /** The thread's last change before what is looked for, by the computer's clock. Absent: look through all of it. */
  readonly after: string | undefined
  /** Whether the thread has what is looked for. Absent if only the thread itself is wanted. */
  readonly isWanted: ((thread: OrchestrationThread) => boolean) | undefined
}

/** Whether the turns go back to clearly before `after`. Users' messages don't count: other clocks wrote their times. */
const beginsBefore = ({ messages }: OrchestrationThread, after: string | undefined): boolean =>
  after !== undefined &&
  messages.some(
    ({ role, updatedAt }) => role !== "user" && Date.parse(updatedAt) < Date.parse(after) - DAY_MS
  )

/**
 * A computer gives the same refusal for a thread that was deleted long ago and for one that it can't read at the moment.
 * One that is in its archive was not deleted. Whether it is in the list is for the caller to check.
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
 * Asks the computer whether something is in a thread, from its newest turns back to `after`. Null if the thread was
 * deleted. Fails with the computer's refusal if the thread is not in the archive either, and with another error if nobody
 * can tell. The thread that screens show is neither used nor changed.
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

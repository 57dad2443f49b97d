import type { ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type {
  OrchestrationThread,
  OrchestrationThreadDetailSnapshot
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationSubscribeThreadInput } from "@quarnix/contracts/orchestration/orchestrationStreams"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Cause from "effect/Cause"
import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { connectionProjectionPhase } from "../../connection/connectionState.ts"
import { EnvironmentRegistry } from "../../connection/registry.ts"
import { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { EnvironmentCacheStore } from "../../platform/persistence.ts"
import { askingAgain, runStream, subscribeDynamic } from "../../rpc/environmentRpc.ts"
import type { RpcSession } from "../../rpc/sessionFactory.ts"
import { writeWhenQuiet } from "../cacheWrites.ts"
import { foregroundWakeups, nextPreparedConnection } from "../connectionSignals.ts"
import { runsThroughRelay } from "../environmentHttp.ts"
import { forkFollower } from "../forkFollower.ts"
import { threadKey } from "../scopedKeys.ts"
import {
  afterConnectionWithCards,
  afterFailure,
  afterItem,
  afterLoadingOlder,
  afterPhase,
  afterSubscribing,
  afterSubscribingUnmarked,
  cachedThreadState,
  countTurns,
  EMPTY_ENVIRONMENT_THREAD_STATE,
  type EnvironmentThreadState,
  INITIAL_THREAD_USER_TURN_LIMIT,
  isTooLongToOpen,
  olderTurnsCursor,
  stateFromCache,
  type ThreadProjection,
  threadProjection,
  turnsToSendAgain,
  whileLoadingOlder,
  withoutEarlierTurns,
  withoutPartialHistory
} from "./threadProjection.ts"
import { ThreadOlderTurnRequests, ThreadSnapshotRefreshRequests } from "./threadRequests.ts"
import { ThreadSnapshotLoader } from "./threadSnapshotHttp.ts"

const OLDER_TURN_LIMIT = 20
const RETRY_AFTER_MS = 250

/** Within this time after a thread was opened, nobody has scrolled far back in it. */
const TIME_TO_SCROLL_MS = 3000

const NOT_SYNCHRONIZED = "Could not synchronize the thread."

interface ThreadResumeSnapshot {
  readonly state: EnvironmentThreadState
  readonly sequence: number
  /** True if the cache holds exactly this snapshot. */
  readonly persisted: boolean
}

/**
 * What outlives the closing of a thread. While two instances of it overlap, the newer one is the owner, and it alone
 * writes this record and the thread's cache.
 */
export interface ThreadResumeRecord {
  snapshot: ThreadResumeSnapshot | undefined
  owner: object | undefined
}

export const makeThreadResumeRecord = (): ThreadResumeRecord => ({ snapshot: undefined, owner: undefined })

/** A turn that is being worked on changes too often to be written, and is sent again after a restart. */
const isSettled = ({ session }: OrchestrationThread) =>
  session?.status !== "starting" && session?.status !== "running"

const REQUEST = /^(?:provider\.)?(?:approval|user-input)\./

const newestRequest = (thread: OrchestrationThread | undefined) =>
  thread?.activities.findLast(({ kind }) => REQUEST.test(kind))?.id

/**
 * Whether the agent has asked the user something since, or has an answer. The thread is then cached although its turn goes on:
 * after a restart without the computer, the user could not read otherwise what the agent waits for.
 */
const hasNewRequest = (thread: OrchestrationThread | undefined, before: OrchestrationThread | undefined) =>
  thread?.activities !== before?.activities && newestRequest(thread) !== newestRequest(before)

/** The thread as the cache keeps it, or undefined when there is nothing to keep now. */
const cacheRecordOf = (
  { sequence, state: { data, page } }: Pick<ThreadResumeSnapshot, "sequence" | "state">,
  evenUnsettled = false
): OrchestrationThreadDetailSnapshot | undefined =>
  data === undefined || !(evenUnsettled || isSettled(data))
    ? undefined
    : {
        snapshotSequence: sequence,
        thread: data,
        ...(page && {
          page: { beforeCursor: page.beforeCursor, hasMore: page.hasMore, snapshotSequence: sequence }
        })
      }

/** Threads are compared by identity: one that did not change is the same object. */
const isSameContent = (
  a: Pick<ThreadResumeSnapshot, "sequence" | "state">,
  b: Pick<ThreadResumeSnapshot, "sequence" | "state">
) =>
  a.sequence === b.sequence &&
  a.state.data === b.state.data &&
  a.state.page?.beforeCursor === b.state.page?.beforeCursor &&
  a.state.page?.hasMore === b.state.page?.hasMore

const resumeFromCache = (record: OrchestrationThreadDetailSnapshot | undefined): ThreadResumeSnapshot =>
  record === undefined
    ? { state: EMPTY_ENVIRONMENT_THREAD_STATE, sequence: 0, persisted: false }
    : { state: stateFromCache(record), sequence: record.snapshotSequence, persisted: true }

type Step = (projection: ThreadProjection) => ThreadProjection

/**
 * Keeps one thread current for as long as the scope lives. It starts from what the phone last knew, goes on from there
 * on every session, and leaves its last state in the cache.
 */
export const makeEnvironmentThreadState = Effect.fn("EnvironmentThreadState.make")(function* (
  threadId: ThreadId,
  resume: ThreadResumeRecord = makeThreadResumeRecord()
) {
  const supervisor = yield* EnvironmentSupervisor
  const { environmentId } = supervisor.target
  const registry = yield* EnvironmentRegistry
  const cache = yield* EnvironmentCacheStore
  const loader = yield* ThreadSnapshotLoader
  const warn = logWarningOf({ environmentId, threadId })

  const owner = {}
  resume.owner = owner
  const isOwner = () => resume.owner === owner

  const clock = yield* Clock.Clock
  /**
   * Until then, nobody has scrolled far back in the thread. 0 for a thread that was closed a moment ago: a foldable's other
   * screen goes on where the user was reading.
   */
  const unreadUntil = resume.snapshot === undefined ? clock.currentTimeMillisUnsafe() + TIME_TO_SCROLL_MS : 0
  const isToBecomeShort = (current: ThreadProjection) =>
    clock.currentTimeMillisUnsafe() < unreadUntil && isTooLongToOpen(current)
  const shortened: Step = (current) => (isToBecomeShort(current) ? withoutEarlierTurns(current) : current)
  const loadCached = cache.loadThread(environmentId, threadId).pipe(
    Effect.map(Option.getOrUndefined),
    Effect.catch((error) => Effect.as(warn("Could not load cached thread.")(error), undefined)),
    Effect.map(resumeFromCache)
  )
  let last: ThreadResumeSnapshot =
    resume.snapshot === undefined
      ? yield* loadCached
      : { ...resume.snapshot, state: cachedThreadState(resume.snapshot.state) }
  const remember = (snapshot: ThreadResumeSnapshot) => {
    last = snapshot
    if (isOwner()) resume.snapshot = last
  }
  remember(last)

  // A thread that was live a moment ago does not flicker when it is opened again.
  let resumesLive = last.state.status === "live"
  // The newest state of the connection counts, not the one that led there.
  const followPhase: Step = (current) =>
    afterPhase(current, connectionProjectionPhase(SubscriptionRef.getUnsafe(supervisor.state)))
  const opened = threadProjection(last.state, last.sequence)
  let projection = followPhase(resumesLive ? opened : afterSubscribing(opened))
  const state = yield* SubscriptionRef.make(projection.state)

  /** Whether the computer sends threads in pages, as it said in the present session. */
  let sendsPages = false
  let subscribedAt: number | undefined
  let subscribedOn: RpcSession | undefined
  /** Whether the computer has heard in the present session that the phone can show cards. */
  let sendsCards = false
  const refreshes = yield* Queue.sliding<void>(1)
  const olderTurnSignals = yield* Queue.sliding<void>(1)

  const publish = Effect.suspend(() =>
    projection.state === SubscriptionRef.getUnsafe(state)
      ? Effect.void
      : SubscriptionRef.set(state, projection.state)
  )

  /** Changes what is shown, not what is remembered. */
  const change = (step: Step) =>
    Effect.suspend(() => {
      projection = step(projection)
      return publish
    })

  const persist = Effect.fn("EnvironmentThreadState.persist")(
    function* (record: OrchestrationThreadDetailSnapshot) {
      const written = resumeFromCache(record)
      const write = Effect.suspend(() => {
        // A deleted thread stays deleted, whatever still waited to be written.
        const isDue =
          isOwner() && last.state.status !== "deleted" && !(last.persisted && isSameContent(last, written))
        return isDue ? Effect.as(cache.saveThread(environmentId, record), true) : Effect.succeed(false)
      })
      const outcome = yield* registry.whileRegistered(environmentId, write)
      // Removing the computer has cleared the cache.
      if (Option.isNone(outcome)) remember({ ...last, persisted: false })
      else if (outcome.value && isSameContent(last, written)) remember({ ...last, persisted: true })
    },
    Effect.catch(warn("Could not persist the thread cache."))
  )
  const persistWhenQuiet = yield* writeWhenQuiet(persist)

  const removeCached = registry
    .whileRegistered(
      environmentId,
      Effect.suspend(() => (isOwner() ? cache.removeThread(environmentId, threadId) : Effect.void))
    )
    .pipe(Effect.asVoid, Effect.catch(warn("Could not remove the cached thread.")))

  /** Changes what is shown and remembered. Readers hear once of all steps, however many events came together. */
  const takeIn = Effect.fnUntraced(function* (steps: ReadonlyArray<Step>) {
    const start = projection
    let toKeep: OrchestrationThreadDetailSnapshot | undefined
    let wasBroken = false
    for (const step of steps) {
      const before = projection
      projection = step(before)
      if (projection.needsSnapshot) {
        wasBroken ||= !before.needsSnapshot
        continue
      }
      const isSame = isSameContent(last, projection)
      const isNewThread = projection.state.data !== before.state.data
      remember({
        state: projection.state,
        sequence: projection.sequence,
        persisted: last.persisted && isSame
      })
      if (isNewThread) {
        toKeep = cacheRecordOf(last, hasNewRequest(last.state.data, before.state.data)) ?? toKeep
      }
    }
    const end = projection
    yield* publish
    if (end.state.status === "deleted" && start.state.status !== "deleted") yield* removeCached
    else if (toKeep !== undefined) yield* persistWhenQuiet(toKeep)
    if (end.needsSnapshot && wasBroken) yield* Queue.offer(refreshes, undefined)
  })

  const lacksThread = () => projection.state.data === undefined && projection.state.status !== "deleted"

  const makeSubscribeInput = Effect.fn("EnvironmentThreadState.makeSubscribeInput")(function* (
    session: RpcSession
  ) {
    subscribedAt = clock.currentTimeMillisUnsafe()
    if (session !== subscribedOn) {
      if (sendsCards) projection = afterConnectionWithCards(projection)
      sendsCards = false
    }
    subscribedOn = session
    const config = yield* Effect.option(session.initialConfig)
    const awaitsMarker = Option.exists(config, (known) => known.threadResumeCompletionMarker === true)
    const hasPages = Option.exists(config, (known) => known.threadSnapshotPagination === true)
    sendsPages = hasPages
    const isFirst = resumesLive
    resumesLive = false
    yield* change((current) => {
      const next = { ...current, awaitsMarker }
      return isFirst ? next : afterSubscribing(next)
    })
    // A computer that could not say what it can do is no reason to take the thread from the screen. Should the whole one
    // not come, the part is still there the next time.
    if (Option.isSome(config) && !hasPages) yield* change(withoutPartialHistory)
    if (lacksThread()) {
      const prepared = yield* nextPreparedConnection(supervisor)
      const loaded = yield* hasPages
        ? loader.load(prepared, threadId, { turnLimit: INITIAL_THREAD_USER_TURN_LIMIT })
        : loader.load(prepared, threadId)
      if (Option.isSome(loaded) && lacksThread()) {
        yield* takeIn([(current) => afterItem(current, { kind: "snapshot", snapshot: loaded.value })])
      }
    }
    if (!awaitsMarker) yield* change(afterSubscribingUnmarked)
    const goesOn =
      projection.state.data !== undefined &&
      !projection.needsSnapshot &&
      !(hasPages && isToBecomeShort(projection))
    projection = { ...projection, resumedAfter: goesOn ? projection.sequence : 0 }
    const input: OrchestrationSubscribeThreadInput = {
      threadId,
      ...(goesOn && { afterSequence: projection.sequence }),
      ...(awaitsMarker && { requestCompletionMarker: true }),
      ...(hasPages && {
        turnLimit: Math.max(INITIAL_THREAD_USER_TURN_LIMIT, goesOn ? 0 : turnsToSendAgain(projection))
      })
    }
    return input
  })

  const fail = (error: string) => change((current) => afterFailure(current, error))

  yield* SubscriptionRef.changes(supervisor.state).pipe(
    Stream.runForEach(() =>
      Effect.suspend(() => {
        const { phase } = SubscriptionRef.getUnsafe(supervisor.state)
        if (phase !== "connecting" && phase !== "connected") sendsPages = false
        return change(followPhase)
      })
    ),
    Effect.forkScoped
  )

  const refreshRequests = yield* ThreadSnapshotRefreshRequests
  yield* Effect.acquireRelease(
    Effect.sync(() =>
      refreshRequests.register(environmentId, (time) => {
        if (subscribedAt === undefined || subscribedAt >= time) return false
        sendsCards = true
        projection = { ...projection, needsSnapshot: true }
        return Queue.offerUnsafe(refreshes, undefined)
      })
    ),
    (unregister) => Effect.sync(unregister)
  )

  yield* subscribeDynamic(ORCHESTRATION_WS_METHODS.subscribeThread, makeSubscribeInput, {
    resubscribe: Stream.merge(yield* foregroundWakeups, Stream.fromQueue(refreshes)),
    retryExpectedFailureAfter: RETRY_AFTER_MS,
    // The event that could not be read would come again after the thread that is held.
    onDefect: () => change((current) => afterFailure({ ...current, needsSnapshot: true }, NOT_SYNCHRONIZED)),
    onExpectedFailure: (cause) => {
      const error = Cause.squash(cause)
      return fail(error instanceof Error && error.message.trim() !== "" ? error.message : NOT_SYNCHRONIZED)
    }
  }).pipe(
    Stream.runForEachArray((items) =>
      Effect.withSpan(
        takeIn(items.map((item) => (current) => afterItem(shortened(current), item))),
        "EnvironmentThreadState.applyItem"
      )
    ),
    Effect.tapCause((cause) => (Cause.hasInterruptsOnly(cause) ? Effect.void : fail(NOT_SYNCHRONIZED))),
    forkFollower(warn("Stopped following the thread."))
  )

  /** The relay carries the socket alone. There a thread comes with its newest turns, so more of them are asked for. */
  const loadMoreOverSocket = Effect.suspend(() => {
    const turnLimit = countTurns(projection.state) + OLDER_TURN_LIMIT
    return askingAgain(
      Stream.runHead(runStream(ORCHESTRATION_WS_METHODS.subscribeThread, { threadId, turnLimit }))
    )
  }).pipe(
    Effect.map(
      Option.flatMap((item) => (item.kind === "snapshot" ? Option.some(item.snapshot) : Option.none()))
    ),
    Effect.catch((error) =>
      Effect.as(warn("Could not load earlier turns over the socket.")(error), Option.none())
    )
  )

  const loadOlderTurns = Effect.fn("EnvironmentThreadState.loadOlderTurns")(function* () {
    const { epoch } = projection
    const beforeCursor = olderTurnsCursor(projection)
    const prepared = SubscriptionRef.getUnsafe(supervisor.prepared)
    if (!sendsPages || beforeCursor === undefined || Option.isNone(prepared)) return
    yield* change(whileLoadingOlder)
    const older = yield* runsThroughRelay(prepared.value)
      ? loadMoreOverSocket
      : loader.load(prepared.value, threadId, { turnLimit: OLDER_TURN_LIMIT, beforeCursor })
    yield* takeIn([(current) => afterLoadingOlder(current, epoch, Option.getOrUndefined(older))])
  })
  yield* Effect.forkScoped(Stream.runForEach(Stream.fromQueue(olderTurnSignals), loadOlderTurns))

  const olderTurnRequests = yield* ThreadOlderTurnRequests
  yield* Effect.acquireRelease(
    Effect.sync(() =>
      olderTurnRequests.register(
        threadKey({ environmentId, threadId }),
        () => void Queue.offerUnsafe(olderTurnSignals, undefined)
      )
    ),
    (unregister) => Effect.sync(unregister)
  )

  // The last to be added runs first, while everything it needs still stands.
  yield* Effect.addFinalizer(() => {
    const record = cacheRecordOf(last)
    return record === undefined ? Effect.void : persist(record)
  })
  return state
})

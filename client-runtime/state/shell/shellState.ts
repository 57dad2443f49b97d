import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type {
  OrchestrationShellStreamItem,
  OrchestrationSubscribeShellInput
} from "@quarnix/contracts/orchestration/orchestrationStreams"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { connectionProjectionPhase } from "../../connection/connectionState.ts"
import { EnvironmentRegistry } from "../../connection/registry.ts"
import { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { EnvironmentCacheStore } from "../../platform/persistence.ts"
import { subscribeDynamicWithSession } from "../../rpc/environmentRpc.ts"
import type { RpcSession } from "../../rpc/sessionFactory.ts"
import { writeWhenQuiet } from "../cacheWrites.ts"
import { foregroundWakeups, nextPreparedConnection } from "../connectionSignals.ts"
import { forkFollower } from "../forkFollower.ts"
import { withFields } from "../reuseUnchanged.ts"
import {
  applyShellItems,
  type EnvironmentShellState,
  restingStatus,
  UNREAD_SHELL_STATE
} from "./shellProjection.ts"
import { ShellSnapshotLoader } from "./shellSnapshotHttp.ts"

const RETRY_AFTER_MS = 250
const NOT_SYNCHRONIZED = "Could not synchronize environment data."

/** An agent changes its conversation with every word it writes. The list is updated only this often. */
const RECORDS_EVERY_MS = 250

/**
 * Keeps the list of one computer current for as long as the scope lives, from what the phone last knew of it.
 *
 * Every session starts from a whole list, over HTTP or over the socket: what was streamed while the phone was away may
 * be gone. Only a subscription that starts over on the same session goes on where it was.
 */
export const makeEnvironmentShellState = Effect.gen(function* () {
  const supervisor = yield* EnvironmentSupervisor
  const { environmentId } = supervisor.target
  const registry = yield* EnvironmentRegistry
  const cache = yield* EnvironmentCacheStore
  const loader = yield* ShellSnapshotLoader
  const warn = logWarningOf({ environmentId })

  const cached = yield* cache.loadShell(environmentId).pipe(
    Effect.map(Option.getOrNull),
    Effect.catch((error) => Effect.as(warn("Could not load cached environment shell.")(error), null))
  )
  /** What the phone knows of the list. Readers hear of a change when it is published. */
  let current: EnvironmentShellState = { ...UNREAD_SHELL_STATE, snapshot: cached }
  const state = yield* SubscriptionRef.make(current)
  let awaitsMarker = false
  let snapshotSession: RpcSession | undefined

  let written = cached
  const persistNow = Effect.suspend(() => {
    const { snapshot } = current
    if (snapshot === null || snapshot === written) return Effect.void
    const write = cache.saveShell(environmentId, snapshot, written ?? undefined)
    return registry.whileRegistered(environmentId, write).pipe(
      Effect.map(() => void (written = snapshot)),
      Effect.catch(warn("Could not persist environment shell cache."))
    )
  }).pipe(Effect.withSpan("EnvironmentShellState.persist"))
  const persist = yield* writeWhenQuiet(() => persistNow, { isCacheEmpty: cached === null })

  const publish = Effect.suspend(() =>
    SubscriptionRef.getUnsafe(state) === current ? Effect.void : SubscriptionRef.set(state, current)
  )
  const changedRecords = yield* Queue.sliding<void>(1)
  yield* Queue.take(changedRecords).pipe(
    Effect.andThen(publish),
    Effect.andThen(Effect.sleep(RECORDS_EVERY_MS)),
    Effect.forever,
    Effect.forkScoped
  )

  const change = (fields: Partial<EnvironmentShellState>) =>
    Effect.suspend(() => {
      current = withFields(current, fields)
      return publish
    })

  const rest = (fields: Partial<EnvironmentShellState> = {}) =>
    Effect.suspend(() => {
      awaitsMarker = false
      return change({ status: restingStatus(current.snapshot), ...fields })
    })

  const applyItems = Effect.fn("EnvironmentShellState.applyItems")(function* (
    session: RpcSession,
    items: ReadonlyArray<OrchestrationShellStreamItem>
  ) {
    const before = current
    const next = applyShellItems({ state: before, awaitsMarker }, items)
    awaitsMarker = next.awaitsMarker
    current = next.state
    if (items.some(({ kind }) => kind === "snapshot")) snapshotSession = session
    const { error, snapshot, status } = current
    yield* status === before.status && error === before.error
      ? Queue.offer(changedRecords, undefined)
      : publish
    if (snapshot !== null && snapshot !== before.snapshot) yield* persist(undefined)
  })

  const makeSubscribeInput = Effect.fn("EnvironmentShellState.makeSubscribeInput")(function* (
    session: RpcSession
  ) {
    const marker = yield* session.initialConfig.pipe(
      Effect.map((config) => config.shellResumeCompletionMarker === true),
      Effect.catch(() => Effect.succeed(false))
    )
    awaitsMarker = marker
    yield* change({ status: "synchronizing", error: null })
    if (snapshotSession !== session) {
      const loaded = yield* Effect.flatMap(nextPreparedConnection(supervisor), loader.load)
      if (Option.isSome(loaded)) yield* applyItems(session, [{ kind: "snapshot", snapshot: loaded.value }])
    }
    const { snapshot } = current
    const input: OrchestrationSubscribeShellInput = marker ? { requestCompletionMarker: true } : {}
    if (snapshotSession !== session || snapshot === null) return input
    if (!marker) yield* change({ status: "live", error: null })
    return { ...input, afterSequence: snapshot.snapshotSequence }
  })

  yield* subscribeDynamicWithSession(ORCHESTRATION_WS_METHODS.subscribeShell, makeSubscribeInput, {
    resubscribe: yield* foregroundWakeups,
    retryExpectedFailureAfter: RETRY_AFTER_MS,
    // Continuing after the list that is held would bring the unreadable record again, so the next one starts over.
    onDefect: () => {
      snapshotSession = undefined
      const status = current.status === "live" ? "synchronizing" : current.status
      return change({ status, error: NOT_SYNCHRONIZED })
    },
    onExpectedFailure: (cause) =>
      Effect.andThen(
        warn("Could not synchronize the environment shell.")(Cause.squash(cause)),
        rest({ error: NOT_SYNCHRONIZED })
      )
  }).pipe(
    Stream.runForEachArray((received) =>
      applyItems(
        received[0][0],
        received.map(([, item]) => item)
      )
    ),
    forkFollower(warn("Stopped following the environment shell."))
  )

  yield* SubscriptionRef.changes(supervisor.state).pipe(
    Stream.runForEach(() => {
      // The newest state counts, not the one that caused this run. A list that is live by now stays live, unless it came
      // over an earlier connection.
      switch (connectionProjectionPhase(SubscriptionRef.getUnsafe(supervisor.state))) {
        case "synchronizing":
          return change({ status: "synchronizing", isConnected: false, error: null })
        case "disconnected":
          return rest({ isConnected: false })
        case "ready": {
          const session = Option.getOrUndefined(SubscriptionRef.getUnsafe(supervisor.session))
          return current.status === "live" && session === snapshotSession
            ? change({ isConnected: true })
            : change({ status: "synchronizing", isConnected: true, error: null })
        }
      }
    }),
    Effect.forkScoped
  )
  // The list is stored at the end, so that the next start shows it even if the computer sleeps by then.
  yield* Effect.addFinalizer(() => persistNow)
  return state
}).pipe(Effect.withSpan("EnvironmentShellState.make"))

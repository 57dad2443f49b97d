import { doublingDelay } from "@quarnix/shared/doublingDelay"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import * as Cause from "effect/Cause"
import * as Clock from "effect/Clock"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Fiber from "effect/Fiber"
import * as Option from "effect/Option"
import type * as Scope from "effect/Scope"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { makeRelayAttempts } from "../relay/relayAttempts.ts"
import type { RpcSession } from "../rpc/sessionFactory.ts"
import { AVAILABLE_CONNECTION_STATE, type ConnectionState, type NetworkStatus } from "./connectionState.ts"
import { Connectivity } from "./connectivity.ts"
import { ConnectionDriver } from "./driver.ts"
import {
  ConnectionBlockedError,
  type ConnectionError,
  ConnectionTransientError,
  withNetworkHint
} from "./errors.ts"
import type { ConnectionProgress, PreparedConnection } from "./preparedConnection.ts"
import type { ConnectionCatalogEntry } from "./registrations.ts"
import { ConnectionReplacementLatch } from "./replacementLatch.ts"
import {
  endsConnection,
  isAccountChange,
  isUserBack,
  makeSignals,
  type SupervisorSignal
} from "./supervisorSignals.ts"
import type { ConnectionTarget } from "./targets.ts"
import { ConnectionWakeups } from "./wakeups.ts"

/** Keeps the connection to one computer alive. None of its operations fails: `state` tells how it is. */
export class EnvironmentSupervisor extends Context.Service<
  EnvironmentSupervisor,
  {
    readonly target: ConnectionTarget
    readonly state: SubscriptionRef.SubscriptionRef<ConnectionState>
    /** Present before `state` says "connected", and gone before it says anything else. */
    readonly session: SubscriptionRef.SubscriptionRef<Option.Option<RpcSession>>
    readonly prepared: SubscriptionRef.SubscriptionRef<Option.Option<PreparedConnection>>
    readonly connect: Effect.Effect<void>
    readonly disconnect: Effect.Effect<void>
    /** Starts over at once; the only way back to a computer that another phone has taken. */
    readonly retryNow: Effect.Effect<void>
  }
>()("@quarnix/client-runtime/connection/supervisor/EnvironmentSupervisor") {}

/** How long an attempt may take until its session is ready. */
const ATTEMPT_TIMEOUT_MS = 15_000

/** A connection that lasted this long was a good one: its end is a first failure, not one more. */
const STABLE_CONNECTION_MS = 30_000

const PROBE_TIMEOUT_MS = {
  "application-active": 15_000,
  "application-active-probe": 3_000
} as const

export const retryDelayMs = doublingDelay(1_000, 16_000)

/** How an attempt, or the connection it became, ended. */
type Outcome = { readonly established: boolean; readonly stable: boolean } & (
  | { readonly _tag: "Interrupted"; readonly resetRetry: boolean }
  | { readonly _tag: "Failure"; readonly error: ConnectionError }
)

const failed = (error: ConnectionError): Outcome => ({
  _tag: "Failure",
  established: false,
  stable: false,
  error
})

const isReplaced = (error: ConnectionError | null): error is ConnectionBlockedError =>
  error?._tag === "ConnectionBlockedError" && error.reason === "replaced"

export const make = Effect.fn("EnvironmentSupervisor.make")(function* (
  entry: ConnectionCatalogEntry,
  options: { readonly initiallyDesired?: boolean } = {}
) {
  const { target } = entry
  const isRelay = target._tag === "RelayConnectionTarget"
  yield* Effect.annotateCurrentSpan(spanAttributes(target))

  const driver = yield* ConnectionDriver
  const connectivity = yield* Connectivity
  const wakeups = yield* ConnectionWakeups
  const latch = yield* Effect.serviceOption(ConnectionReplacementLatch)

  const signals = yield* makeSignals
  const control = { desired: options.initiallyDesired ?? false, network: yield* connectivity.status }

  // Counters of the main loop; `retryRequested` and `probeFailed` are raised by others for its next pass.
  let failures = 0
  let generation = 0
  let lastFailure: ConnectionError | null = null
  let retryRequested = false
  let probeFailed = false
  const relayAttempts = isRelay ? makeRelayAttempts(spanAttributes(target)) : undefined

  /** The present state with these fields. Fields that are not given are as when nobody wants the computer connected. */
  const stateOf = (told: Partial<ConnectionState>): ConnectionState => ({
    ...AVAILABLE_CONNECTION_STATE,
    ...control,
    generation,
    ...told
  })

  const initialState = () => {
    if (!control.desired) return stateOf({})
    return control.network === "offline"
      ? stateOf({ phase: "offline" })
      : stateOf({ phase: "connecting", attempt: 1, stage: "preparing" })
  }

  const state = yield* SubscriptionRef.make(initialState())
  const session = yield* SubscriptionRef.make(Option.none<RpcSession>())
  const prepared = yield* SubscriptionRef.make(Option.none<PreparedConnection>())

  const setState = Effect.fn("EnvironmentSupervisor.setState")((next: ConnectionState) =>
    SubscriptionRef.set(state, next)
  )
  const signal = Effect.fn("EnvironmentSupervisor.signal")((next: SupervisorSignal) => signals.send(next))
  const clearSession = Effect.andThen(
    SubscriptionRef.set(session, Option.none()),
    SubscriptionRef.set(prepared, Option.none())
  )
  yield* Effect.addFinalizer(() => clearSession)

  const logAccountChange = (cause: SupervisorSignal) =>
    isRelay && isAccountChange(cause)
      ? Effect.logInfo("Managed relay account changed; restarting the environment connection.").pipe(
          Effect.annotateLogs(targetAttributes(target))
        )
      : Effect.void

  /** Waits for a signal that ends the attempt or the probe that runs beside it. */
  const interruption = Effect.gen(function* () {
    const ended = yield* signals.until((next) => {
      const end = endsConnection(next, isRelay)
      return end && { ...end, signal: next }
    })
    return { _tag: "Signal", ...ended } as const
  })

  const failureOf = (cause: Cause.Cause<ConnectionError>): ConnectionError =>
    Option.getOrElse(
      Cause.findErrorOption(cause),
      () =>
        new ConnectionTransientError({
          reason: "transport",
          detail: `${target.label} connection failed unexpectedly.`
        })
    )

  const reportProgress = (attempt: number) =>
    Effect.fn("EnvironmentSupervisor.reportProgress")(function* (progress: ConnectionProgress) {
      if ("prepared" in progress) yield* SubscriptionRef.set(prepared, Option.some(progress.prepared))
      yield* setState(
        stateOf({
          phase: "connecting",
          stage: progress.stage,
          generation: generation + 1,
          attempt,
          lastFailure
        })
      )
    })

  const attemptConnection = Effect.fnUntraced(function* (attempt: number) {
    yield* SubscriptionRef.set(prepared, Option.none())
    const connecting = driver.connect(entry, reportProgress(attempt))
    const first = yield* Effect.raceAllFirst([
      (
        relayAttempts?.traced({ attempt, generation: generation + 1, failures }, connecting) ?? connecting
      ).pipe(
        Effect.exit,
        Effect.map((exit) => ({ _tag: "Driver", exit }) as const)
      ),
      interruption,
      Effect.as(Effect.sleep(ATTEMPT_TIMEOUT_MS), { _tag: "TimedOut" } as const)
    ])

    switch (first._tag) {
      case "Signal":
        yield* signals.accept
        yield* logAccountChange(first.signal)
        return {
          _tag: "Interrupted",
          established: false,
          stable: false,
          resetRetry: first.resetRetry
        } as const
      case "TimedOut":
        return failed(
          new ConnectionTransientError({
            reason: "timeout",
            detail: withNetworkHint(
              { target, socketUrl: Option.getOrUndefined(SubscriptionRef.getUnsafe(prepared))?.socketUrl },
              `${target.label} did not respond during connection setup.`
            )
          })
        )
      case "Driver":
        break
    }
    if (Exit.isFailure(first.exit)) {
      if (!Cause.hasFails(first.exit.cause)) yield* logDefect(target, first.exit.cause)
      return failed(failureOf(first.exit.cause))
    }
    // The wish or the network may have changed while the session became ready.
    if (!control.desired || control.network === "offline") {
      return { _tag: "Interrupted", established: false, stable: false, resetRetry: false } as const
    }
    return yield* holdConnection(attempt, first.exit.value.prepared, first.exit.value.session)
  })

  const holdConnection = Effect.fnUntraced(function* (
    attempt: number,
    preparedConnection: PreparedConnection,
    open: RpcSession
  ) {
    const since = yield* Clock.currentTimeMillis
    yield* SubscriptionRef.set(prepared, Option.some(preparedConnection))
    yield* SubscriptionRef.set(session, Option.some(open))
    yield* setState(stateOf({ phase: "connected", generation: generation + 1, attempt }))

    const end = yield* Effect.exit(Effect.raceFirst(open.closed, watchConnection(open)))
    const stable = (yield* Clock.currentTimeMillis) - since >= STABLE_CONNECTION_MS
    if (Exit.isFailure(end)) {
      return { _tag: "Failure", established: true, stable, error: failureOf(end.cause) } as const
    }
    yield* signals.accept
    yield* logAccountChange(end.value.signal)
    return { _tag: "Interrupted", established: true, stable, resetRetry: end.value.resetRetry } as const
  })

  /** Returns with the signal that ends the connection; fails when the computer no longer answers. */
  const watchConnection = Effect.fnUntraced(function* (open: RpcSession) {
    while (true) {
      const next = yield* signals.until((candidate) => {
        const end = endsConnection(candidate, isRelay)
        if (end !== undefined) return { _tag: "Signal", ...end, signal: candidate } as const
        const limit = probeTimeoutMs(candidate)
        return limit === undefined ? undefined : ({ _tag: "Probe", limit } as const)
      })
      if (next._tag === "Signal") return next
      yield* signals.accept
      const ended = yield* probeConnection(open, next.limit)
      if (ended !== undefined) return ended
    }
  })

  /** One probe at a time: a second wake-up during it starts no other. */
  const probeConnection = (open: RpcSession, limit: number) =>
    Effect.scoped(
      Effect.gen(function* () {
        const probe = yield* open.probe.pipe(
          Effect.timeoutOrElse({
            duration: limit,
            orElse: () =>
              Effect.fail(
                new ConnectionTransientError({
                  reason: "timeout",
                  detail: `${target.label} did not respond to a connection health check.`
                })
              )
          }),
          Effect.forkScoped({ startImmediately: true })
        )
        const first = yield* Effect.raceFirst(Fiber.await(probe), interruption)
        if (first._tag === "Signal") return first
        if (first._tag === "Failure") probeFailed = true
        yield* first
        return undefined
      })
    )

  /** Waits until the user takes the computer back from the other phone, or no longer wants it connected. */
  const holdForReplacement = Effect.fnUntraced(function* (error: ConnectionBlockedError, attempt: number) {
    lastFailure = error
    yield* setState(stateOf({ phase: "blocked", attempt, lastFailure }))
    while (true) {
      const next = yield* signals.take
      if (!control.desired) return
      if (next._tag === "RetryRequested") {
        if (Option.isSome(latch)) yield* latch.value.clearReplaced(target.environmentId)
        failures = 0
        return
      }
    }
  })

  const waitForSignal = Effect.gen(function* () {
    if (isUserBack(yield* signals.take)) failures = 0
  })

  const backOff = Effect.fnUntraced(function* (delay: number) {
    const woken = yield* Effect.raceFirst(
      Effect.as(Effect.sleep(delay), undefined),
      signals.until((next) => next)
    )
    if (woken === undefined) return
    yield* signals.accept
    if (isUserBack(woken)) failures = 0
  })

  const settleFailure = Effect.fnUntraced(function* (
    error: ConnectionError,
    attempt: number,
    fromProbe: boolean
  ) {
    lastFailure = error
    if (error._tag === "ConnectionBlockedError") {
      if (isReplaced(error)) return yield* holdForReplacement(error, attempt)
      yield* setState(stateOf({ phase: "blocked", attempt, lastFailure }))
      return yield* waitForSignal
    }
    if (fromProbe) {
      failures = 0
      return yield* setState(stateOf({ phase: "connecting", stage: "preparing", attempt: 1, lastFailure }))
    }
    const delay = retryDelayMs(++failures)
    relayAttempts?.retriedAfter(delay, error.reason)
    const retryAt = (yield* Clock.currentTimeMillis) + delay
    yield* setState(stateOf({ phase: "backoff", attempt, lastFailure, retryAt }))
    yield* backOff(delay)
  })

  const pass = Effect.gen(function* () {
    if (retryRequested) {
      retryRequested = false
      failures = 0
      lastFailure = null
    }
    if (!control.desired) {
      failures = 0
      lastFailure = null
      yield* setState(stateOf({}))
      yield* signals.take
      return
    }
    const attempt = failures + 1
    if (control.network === "offline") {
      yield* setState(stateOf({ phase: "offline", attempt, lastFailure }))
      return yield* waitForSignal
    }
    if (Option.isSome(latch) && (yield* latch.value.isReplaced(target.environmentId))) {
      const error = isReplaced(lastFailure)
        ? lastFailure
        : new ConnectionBlockedError({ reason: "replaced", detail: "这台电脑正在被另一部手机使用" })
      return yield* holdForReplacement(error, attempt)
    }

    const outcome = yield* attemptConnection(attempt).pipe(Effect.ensuring(clearSession), Effect.scoped)
    const fromProbe = probeFailed
    probeFailed = false
    if (outcome.established) generation++
    if (outcome.stable) {
      failures = 0
      lastFailure = null
    }
    if (outcome._tag === "Failure") return yield* settleFailure(outcome.error, attempt, fromProbe)
    if (outcome.resetRetry) failures = 0
  })

  yield* connectivity.changes.pipe(
    Stream.runForEach((network: NetworkStatus) => {
      if (network === control.network) return Effect.void
      control.network = network
      return signal({ _tag: "NetworkChanged", network })
    }),
    Effect.forkScoped
  )
  yield* wakeups.changes.pipe(
    Stream.runForEach((reason) => signal({ _tag: "Wakeup", reason })),
    Effect.forkScoped
  )
  yield* Effect.forkScoped(Effect.forever(pass))

  return EnvironmentSupervisor.of({
    target,
    state,
    session,
    prepared,
    connect: Effect.suspend(() => {
      control.desired = true
      return signal({ _tag: "ConnectRequested" })
    }).pipe(Effect.withSpan("EnvironmentSupervisor.connect")),
    disconnect: Effect.suspend(() => {
      control.desired = false
      return signal({ _tag: "DisconnectRequested" })
    }).pipe(Effect.withSpan("EnvironmentSupervisor.disconnect")),
    retryNow: Effect.suspend(() => {
      retryRequested = true
      return signal({ _tag: "RetryRequested" })
    }).pipe(Effect.withSpan("EnvironmentSupervisor.retryNow"))
  })
}) satisfies (
  entry: ConnectionCatalogEntry,
  options?: { readonly initiallyDesired?: boolean }
) => Effect.Effect<
  EnvironmentSupervisor["Service"],
  never,
  Scope.Scope | ConnectionDriver | Connectivity | ConnectionWakeups
>

const probeTimeoutMs = (signal: SupervisorSignal): number | undefined =>
  signal._tag === "Wakeup" && signal.reason in PROBE_TIMEOUT_MS
    ? PROBE_TIMEOUT_MS[signal.reason as keyof typeof PROBE_TIMEOUT_MS]
    : undefined

const targetAttributes = (target: ConnectionTarget) => ({
  "environment.id": target.environmentId,
  "environment.label": target.label
})

const spanAttributes = (target: ConnectionTarget) => ({
  ...targetAttributes(target),
  "environment.target.kind": target._tag
})

const logDefect = (target: ConnectionTarget, cause: Cause.Cause<unknown>) =>
  Effect.logError("Connection attempt failed with an unexpected defect.").pipe(
    Effect.annotateLogs({
      ...targetAttributes(target),
      "cause.reason_count": cause.reasons.length,
      ...safeErrorLogAttributes(cause.reasons.find(Cause.isDieReason)?.defect)
    })
  )

import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import type { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import { doublingDelay } from "@quarnix/shared/doublingDelay"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Cause from "effect/Cause"
import * as Clock from "effect/Clock"
import * as Context from "effect/Context"
import * as Duration from "effect/Duration"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import type * as Rpc from "effect/rpc/Rpc"
import { RpcClientError } from "effect/rpc/RpcClientError"
import type * as RpcGroup from "effect/rpc/RpcGroup"
import type * as RpcSchema from "effect/rpc/RpcSchema"
import * as Schema from "effect/Schema"
import { SocketCloseError } from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { EnvironmentSupervisor, retryDelayMs } from "../connection/supervisor.ts"
import type { RpcSession } from "./sessionFactory.ts"

/** The computer is not connected. */
export class EnvironmentRpcUnavailableError extends Schema.TaggedError<EnvironmentRpcUnavailableError>()(
  "EnvironmentRpcUnavailableError",
  { environmentId: EnvironmentId, message: Schema.String }
) {}

type Declarations = Rpc.ByTag<RpcGroup.Rpcs<typeof WsRpcGroup>>

/** Methods that answer until either side ends it. */
export type StreamMethod = {
  [Method in keyof Declarations]: Rpc.SuccessSchema<Declarations[Method]> extends RpcSchema.Stream<
    infer _A,
    infer _E
  >
    ? Method
    : never
}[keyof Declarations]

/** Methods that answer once. */
export type RequestMethod = Exclude<keyof Declarations, StreamMethod>

export type MethodInput<Method extends keyof Declarations> = Rpc.PayloadConstructor<Declarations[Method]>
export type RequestSuccess<Method extends RequestMethod> = Rpc.Success<Declarations[Method]>
export type RequestError<Method extends RequestMethod> =
  | Rpc.Error<Declarations[Method]>
  | RpcClientError
  | Cause.TimeoutError
export type StreamItem<Method extends StreamMethod> = Rpc.SuccessChunk<Declarations[Method]>
export type StreamError<Method extends StreamMethod> = Rpc.ErrorExit<Declarations[Method]> | RpcClientError

/**
 * An observer that is told of every call. The effect that `observe` returns runs when the call has ended, with or without
 * success.
 */
const EnvironmentRpcRequestObserver = Context.Reference<{
  readonly observe: (call: {
    readonly environmentId: EnvironmentId
    readonly method: string
  }) => Effect.Effect<Effect.Effect<void>>
}>("@quarnix/client-runtime/rpc/EnvironmentRpcRequestObserver", {
  defaultValue: () => ({ observe: () => Effect.succeed(Effect.void) })
})

/** An observer that is told of every subscription, each time it starts on a session. */
export const EnvironmentRpcSubscriptionObserver = Context.Reference<{
  readonly observe: (subscription: {
    readonly environmentId: EnvironmentId
    readonly method: string
    readonly input: unknown
  }) => Effect.Effect<Effect.Effect<void>>
}>("@quarnix/client-runtime/rpc/EnvironmentRpcSubscriptionObserver", {
  defaultValue: () => ({ observe: () => Effect.succeed(Effect.void) })
})

export const isRpcClientError = (value: unknown): value is RpcClientError => value instanceof RpcClientError

/** Whether a call was sent, and no answer came back that the app can read. The computer may have done what it was asked. */
export const isUnanswered = (error: unknown): boolean =>
  isRpcClientError(error) || Cause.isTimeoutError(error)

const SOCKET_LOSSES: ReadonlySet<string> = new Set([
  "SocketReadError",
  "SocketWriteError",
  "SocketCloseError"
])

/** Whether a call failed because its socket closed, before or after the call went out. */
export const hasLostSocket = (error: unknown): boolean =>
  isRpcClientError(error) && SOCKET_LOSSES.has(error.reason._tag)

/** Whether a call failed because its connection ended. The next connection may answer it. */
export const isLostConnection = (error: unknown): boolean =>
  error instanceof EnvironmentRpcUnavailableError || hasLostSocket(error)

const goingAway = new RpcClientError({ reason: new SocketCloseError({ code: 1001 }) })

/** The open session of the computer at hand. */
export const currentSession = Effect.gen(function* () {
  const { session, target } = yield* EnvironmentSupervisor
  const open = yield* SubscriptionRef.get(session)
  if (Option.isSome(open)) return open.value
  return yield* new EnvironmentRpcUnavailableError({
    environmentId: target.environmentId,
    message: `${target.label} is not connected.`
  })
}).pipe(Effect.withSpan("EnvironmentRpc.currentSession"))

const SILENT = "电脑没有及时响应，请稍后再试"

/** A computer that takes longer, on a connection that still works, will not answer any more. */
const USUAL_LIMIT = "2 minutes"

/** For calls that a computer answers only once it has finished a long piece of work. */
export const LONG_WORK_LIMIT = "10 minutes"

/** How long to wait for an answer after a gap in the frames: it may have been lost there. Not for long work. */
const LIMIT_AFTER_GAP = "30 seconds"

const lostInGap = ({ gap }: RpcSession) =>
  gap.pipe(Effect.andThen(Effect.sleep(LIMIT_AFTER_GAP)), Effect.andThen(Effect.fail(goingAway)))

/** Asks again after each gap in the frames until there is an answer. Only for what changes nothing on the computer. */
export const askingAgain = <A, E, R>(
  question: Effect.Effect<A, E, R>
): Effect.Effect<A, E | EnvironmentRpcUnavailableError, R | EnvironmentSupervisor> =>
  Effect.gen(function* () {
    const { gap } = yield* currentSession
    while (true) {
      const answer = yield* Effect.raceFirst(Effect.asSome(question), Effect.as(gap, Option.none<A>()))
      if (Option.isSome(answer)) return answer.value
    }
  })

/**
 * Makes one call on the computer's present session. Fails at once if there is none, and never repeats the call. When the
 * time is over, the call is cancelled on the computer too, so that it is not carried out later.
 */
export const request = <Method extends RequestMethod>(
  method: Method,
  payload: MethodInput<Method>,
  limit: Duration.Input = USUAL_LIMIT
): Effect.Effect<
  RequestSuccess<Method>,
  RequestError<Method> | EnvironmentRpcUnavailableError,
  EnvironmentSupervisor
> =>
  Effect.gen(function* () {
    const { target } = yield* EnvironmentSupervisor
    const { environmentId } = target
    yield* Effect.annotateCurrentSpan({ "environment.id": environmentId, "rpc.method": method })
    const session = yield* currentSession
    const observer = yield* EnvironmentRpcRequestObserver
    const call = Effect.acquireUseRelease(
      observer.observe({ environmentId, method }),
      () =>
        (
          session.client[method] as (
            payload: unknown
          ) => Effect.Effect<RequestSuccess<Method>, RequestError<Method>>
        )(payload),
      (ended) => ended
    )
    return yield* limit === LONG_WORK_LIMIT ? call : Effect.raceFirst(call, lostInGap(session))
  }).pipe(
    // A computer that shuts down cancels the calls it still works on. To the app that is a failure: it cancelled nothing.
    Effect.catchCauseIf(Cause.hasInterruptsOnly, () => Effect.fail(goingAway)),
    Effect.timeoutOrElse({ duration: limit, orElse: () => Effect.fail(new Cause.TimeoutError(SILENT)) }),
    Effect.withSpan("EnvironmentRpc.request")
  )

const streamOn = <Method extends StreamMethod>(
  session: RpcSession,
  method: Method,
  input: MethodInput<Method>
): Stream.Stream<StreamItem<Method>, StreamError<Method>> => {
  // The session already follows the computer's configuration, so no second call is made for it.
  const callable =
    method === WS_METHODS.subscribeServerConfig ? session.subscribeServerConfig : session.client[method]
  return (callable as (input: unknown) => Stream.Stream<StreamItem<Method>, StreamError<Method>>)(input)
}

/** One stream on the computer's present session; it does not follow the next. */
export const runStream = <Method extends StreamMethod>(
  method: Method,
  payload: MethodInput<Method>
): Stream.Stream<
  StreamItem<Method>,
  StreamError<Method> | EnvironmentRpcUnavailableError,
  EnvironmentSupervisor
> =>
  Stream.unwrap(
    Effect.map(currentSession, ({ client }) =>
      (client[method] as (payload: unknown) => Stream.Stream<StreamItem<Method>, StreamError<Method>>)(
        payload
      )
    )
  ).pipe(Stream.withSpan("EnvironmentRpc.runStream", { attributes: { "rpc.method": method } }))

export interface DurableSubscriptionOptions<E> {
  /** Each signal starts the subscription over, even on the same session. */
  readonly resubscribe?: Stream.Stream<unknown>
  /** Told of unexpected failures, such as an item that can't be read. Does not change what happens next. */
  readonly onDefect?: (cause: Cause.Cause<E>) => Effect.Effect<void>
  /** Told when the computer refuses the subscription. Without this, a refusal ends it. */
  readonly onExpectedFailure?: (cause: Cause.Cause<E>) => Effect.Effect<void>
  /**
   * How soon to subscribe again on the same session after `onExpectedFailure`. If this is absent, the subscription waits for the
   * next session. A computer that goes on refusing is asked ever more rarely.
   */
  readonly retryExpectedFailureAfter?: Duration.Input
}

const LONGEST_RETRY_MS = 16_000

/** A subscription that went on for this long after its first item was a good one: its end is a first break again. */
const STEADY_MS = 1_000

const holdsDefect = (cause: Cause.Cause<unknown>) =>
  cause.reasons.some(
    (reason) =>
      Cause.isDieReason(reason) ||
      (Cause.isFailReason(reason) &&
        isRpcClientError(reason.error) &&
        reason.error.reason._tag === "RpcClientDefect")
  )

/**
 * A subscription that goes on with each new session, and starts over on the same one where items may be missing.
 * `makeInput` is called for each start, so that the input can say what the subscriber holds by then. Without a session the
 * stream is silent. A lost connection or an unreadable item does not make it fail.
 */
export const subscribeDynamicWithSession = <Method extends StreamMethod, E = never>(
  method: Method,
  makeInput: (session: RpcSession) => Effect.Effect<MethodInput<Method>, E>,
  options: DurableSubscriptionOptions<StreamError<Method> | E> = {}
): Stream.Stream<
  readonly [session: RpcSession, item: StreamItem<Method>],
  StreamError<Method> | E,
  EnvironmentSupervisor
> => {
  type Item = readonly [RpcSession, StreamItem<Method>]
  type Failure = StreamError<Method> | E

  let breaks = 0
  let refusals = 0
  /** When the first item since the last start arrived. */
  let firstItemAt = Number.POSITIVE_INFINITY

  const subscribeOnce = (session: RpcSession, environmentId: EnvironmentId) =>
    Stream.unwrap(
      Effect.gen(function* () {
        firstItemAt = Number.POSITIVE_INFINITY
        const clock = yield* Clock.Clock
        const input = yield* makeInput(session)
        const observer = yield* EnvironmentRpcSubscriptionObserver
        const ended = yield* observer.observe({ environmentId, method, input })
        return streamOn(session, method, input).pipe(
          Stream.map((item): Item => {
            refusals = 0
            firstItemAt = Math.min(firstItemAt, clock.currentTimeMillisUnsafe())
            return [session, item]
          }),
          Stream.ensuring(ended)
        )
      })
    )

  /** Whether to subscribe again on the same session; fails where the subscription is over. */
  const recover = Effect.fnUntraced(function* (cause: Cause.Cause<Failure>, environmentId: EnvironmentId) {
    if (options.onDefect !== undefined && holdsDefect(cause)) yield* options.onDefect(cause)
    const failures = cause.reasons.filter(Cause.isFailReason)
    if (failures.length < cause.reasons.length) {
      // The computer broke off, or sent an item that cannot be read. The session may well go on, so waiting for the next
      // one could take forever.
      if ((yield* Clock.currentTimeMillis) - firstItemAt >= STEADY_MS) breaks = 0
      // An unsubscribing screen causes the same failure. It is gone before the wait is over, and nothing is repeated.
      yield* Effect.sleep(retryDelayMs(++breaks))
      const warn = logWarningOf({ method, environmentId })
      yield* warn("Durable RPC subscription broke off; starting it over.")(Cause.squash(cause))
      return true
    }
    if (failures.every(({ error }) => isRpcClientError(error))) {
      yield* Effect.logWarning(
        "Durable RPC subscription lost its transport; waiting for the next session."
      ).pipe(Effect.annotateLogs({ method, environmentId }))
      return false
    }
    if (options.onExpectedFailure === undefined) return yield* Effect.failCause(cause)
    yield* options.onExpectedFailure(cause)
    if (options.retryExpectedFailureAfter === undefined) return false
    const first = Duration.toMillis(Duration.fromInputUnsafe(options.retryExpectedFailureAfter))
    yield* Effect.sleep(doublingDelay(first, LONGEST_RETRY_MS)(++refusals))
    return true
  })

  const start = (session: RpcSession, environmentId: EnvironmentId): Stream.Stream<Item, Failure> =>
    Stream.suspend(() => {
      let isDue = true
      // A loop instead of a recursion, whose streams would pile up: a computer may refuse for days.
      return Stream.unfold(undefined, () =>
        Effect.sync(() => (isDue ? [undefined, undefined] : undefined))
      ).pipe(
        Stream.flatMap(() => {
          isDue = false
          return subscribeOnce(session, environmentId).pipe(
            Stream.catchCause((cause) =>
              Stream.fromEffectDrain(
                Effect.map(recover(cause, environmentId), (again) => void (isDue = again))
              )
            )
          )
        })
      )
    })

  return Stream.unwrap(
    Effect.map(EnvironmentSupervisor, ({ session, target }) => {
      const sessions = SubscriptionRef.changes(session)
      const gaps = Stream.switchMap(sessions, (open) =>
        Option.isSome(open) ? Stream.fromEffectRepeat(open.value.gap) : Stream.never
      )
      const restarts = Stream.map(Stream.merge(options.resubscribe ?? Stream.never, gaps), () =>
        SubscriptionRef.getUnsafe(session)
      )
      return Stream.merge(sessions, restarts).pipe(
        Stream.switchMap((open) =>
          Option.isSome(open) ? start(open.value, target.environmentId) : Stream.empty
        )
      )
    })
  ).pipe(Stream.withSpan("EnvironmentRpc.subscribe", { attributes: { "rpc.method": method } }))
}

export const subscribeDynamic = <Method extends StreamMethod, E = never>(
  method: Method,
  makeInput: (session: RpcSession) => Effect.Effect<MethodInput<Method>, E>,
  options?: DurableSubscriptionOptions<StreamError<Method> | E>
) => Stream.map(subscribeDynamicWithSession(method, makeInput, options), ([, item]) => item)

export const subscribe = <Method extends StreamMethod>(
  method: Method,
  input: MethodInput<Method>,
  options?: DurableSubscriptionOptions<StreamError<Method>>
) => subscribeDynamic(method, () => Effect.succeed(input), options)

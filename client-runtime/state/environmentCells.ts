import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type * as Duration from "effect/Duration"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import type { AtomRegistry } from "effect/reactivity/AtomRegistry"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import type { ConnectionState } from "../connection/connectionState.ts"
import type { ConnectionError } from "../connection/errors.ts"
import { type EnvironmentNotRegisteredError, EnvironmentRegistry } from "../connection/registry.ts"
import { EnvironmentSupervisor } from "../connection/supervisor.ts"
import {
  askingAgain,
  EnvironmentRpcUnavailableError,
  isLostConnection,
  type MethodInput,
  request,
  type RequestError,
  type RequestMethod,
  type RequestSuccess,
  type StreamError,
  type StreamItem,
  type StreamMethod,
  subscribe
} from "../rpc/environmentRpc.ts"
import type { RpcSession } from "../rpc/sessionFactory.ts"
import { type AtomCommand, type CellServices, createRuntimeCommand } from "./commands.ts"
import type { AtomCommandScheduler, CommandConcurrency } from "./commandScheduler.ts"
import { freshFor } from "./freshness.ts"

// Cells and commands of one computer. Reading a cell of a computer connects it.

const DEFAULT_STALE_TIME_MS = 30_000
export const DEFAULT_IDLE_TTL_MS = 300_000

/** Where an operation runs, and what it is given. The input must survive JSON. */
export interface EnvironmentInput<Input> {
  readonly environmentId: EnvironmentId
  readonly input: Input
}

export const environmentRpcKey = <Input>(target: EnvironmentInput<Input>): string =>
  JSON.stringify([target.environmentId, target.input])

/** Reads the input back from the key, so that equal keys always mean equal inputs. An absent input becomes null. */
const fromKey = <Input>(key: string): EnvironmentInput<Input> => {
  const [environmentId, input] = JSON.parse(key) as [string, Input]
  return { environmentId: EnvironmentId.make(environmentId), input }
}

/** The runtime of the app in which its computers live. */
export type ConnectionRuntime<R, ER> = Atom.AtomRuntime<R | EnvironmentRegistry, ER>

/** The stream runs whenever the computer is registered, and is silent while it is not. */
export const followStreamInEnvironment = <A, E, R>(
  environmentId: EnvironmentId,
  stream: Stream.Stream<A, E, R>
): Stream.Stream<A, E, Exclude<R, EnvironmentSupervisor> | EnvironmentRegistry> =>
  Stream.unwrap(Effect.map(EnvironmentRegistry, (registry) => registry.followStream(environmentId, stream)))

/** The stream runs once, and fails where the computer is not registered. */
export const runStreamInEnvironment = <A, E, R>(
  environmentId: EnvironmentId,
  stream: Stream.Stream<A, E, R>
): Stream.Stream<
  A,
  E | EnvironmentNotRegisteredError,
  Exclude<R, EnvironmentSupervisor> | EnvironmentRegistry
> => Stream.unwrap(Effect.map(EnvironmentRegistry, (registry) => registry.runStream(environmentId, stream)))

const runInEnvironment = <A, E, R>(environmentId: EnvironmentId, operation: Effect.Effect<A, E, R>) =>
  Effect.flatMap(EnvironmentRegistry, (registry) => registry.run(environmentId, operation))

type Connection = readonly [state: ConnectionState, session: Option.Option<RpcSession>]

const connectionChanges = Stream.unwrap(
  Effect.map(EnvironmentSupervisor, ({ session, state }) =>
    Stream.zipLatest(SubscriptionRef.changes(state), SubscriptionRef.changes(session))
  )
)

interface QueryFamilyOptions<Input, A, E, R> {
  readonly label: string
  readonly execute: (input: Input) => Effect.Effect<A, E, R>
  /** A result older than this is refreshed when a screen opens on it, or somebody asks for it once. */
  readonly staleTimeMs?: number
  /** How long a result outlives its last reader; 0 drops it at once. */
  readonly idleTtlMs?: number
  readonly refreshIntervalMs?: number
  /** Returns a cell. Whenever its value changes, the result is refreshed. */
  readonly refreshTrigger?: (target: EnvironmentInput<Input>) => Atom.Atom<unknown> | undefined
}

type QueryError<E, ER> =
  | E
  | ER
  | ConnectionError
  | EnvironmentRpcUnavailableError
  | EnvironmentNotRegisteredError

/** What the query does in the present state of the connection: run, wait for a better one, or say why not. */
const whenConnected = <A, E, R>(
  environmentId: EnvironmentId,
  [state, session]: Connection,
  operation: Effect.Effect<A, E, R>
): Effect.Effect<
  A,
  E | ConnectionError | EnvironmentRpcUnavailableError | EnvironmentNotRegisteredError,
  Exclude<R, EnvironmentSupervisor> | EnvironmentRegistry
> => {
  switch (state.phase) {
    case "connected":
      if (Option.isNone(session)) return Effect.never
      // The cell asks again once the computer is reconnected, so a lost connection is no failure to show.
      return Effect.catchIf(
        runInEnvironment(environmentId, askingAgain(operation)),
        isLostConnection,
        () => Effect.never
      )
    case "connecting":
    case "backoff":
      return Effect.never
    case "available":
    case "offline":
    case "blocked": {
      const { lastFailure, phase } = state
      if (lastFailure !== null) return Effect.fail(lastFailure)
      return Effect.fail(
        new EnvironmentRpcUnavailableError({
          environmentId,
          message: `Environment ${environmentId} is ${phase === "available" ? "not connected" : phase}.`
        })
      )
    }
  }
}

/**
 * Runs its operation once each time the computer becomes connected, and on every refresh. The last answer stays
 * while the computer reconnects, marked as waiting.
 */
export const createEnvironmentQueryAtomFamily = <R, ER, Input, A, E>(
  runtime: ConnectionRuntime<R, ER>,
  options: QueryFamilyOptions<Input, A, E, R | EnvironmentRegistry | EnvironmentSupervisor>
): ((target: EnvironmentInput<Input>) => Atom.Atom<AsyncResult.AsyncResult<A, QueryError<E, ER>>>) => {
  const connections = Atom.family((environmentId: EnvironmentId) =>
    runtime.atom(() => followStreamInEnvironment(environmentId, connectionChanges))
  )
  const cells = Atom.family((key: string) => {
    const target = fromKey<Input>(key)
    const { environmentId, input } = target
    const idleTtl = options.idleTtlMs ?? DEFAULT_IDLE_TTL_MS
    const query = runtime.atom((get) => {
      const connection = AsyncResult.value(get(connections(environmentId)))
      return Option.isSome(connection)
        ? whenConnected(environmentId, connection.value, options.execute(input))
        : Effect.never
    })
    const trigger = options.refreshTrigger?.(target)
    const source = query.pipe(Atom.setIdleTTL(idleTtl))
    const cell = source.pipe(
      refreshEvery(options.refreshIntervalMs),
      trigger === undefined ? (each) => each : Atom.makeRefreshOnSignal(trigger),
      // Outermost and without an idle time: only a cell that is built anew checks whether its source went stale.
      freshFor(options.staleTimeMs ?? DEFAULT_STALE_TIME_MS),
      Atom.withLabel(`${options.label}:${key}`)
    )
    // The family forgets a cell to which nothing refers, and would make another without the answer that the source still has.
    return Object.assign(source, { cell }).cell
  })
  return (target) => cells(environmentRpcKey(target))
}

const refreshEvery =
  (intervalMs: number | undefined) =>
  <A extends Atom.Atom<any>>(cell: A) =>
    intervalMs === undefined ? cell : (Atom.withRefresh(cell, intervalMs) as unknown as A)

export const createEnvironmentRpcQueryAtomFamily = <R, ER, Method extends RequestMethod>(
  runtime: ConnectionRuntime<R, ER>,
  options: Omit<QueryFamilyOptions<MethodInput<Method>, never, never, never>, "execute"> & {
    readonly tag: Method
  }
) =>
  createEnvironmentQueryAtomFamily<
    R,
    ER,
    MethodInput<Method>,
    RequestSuccess<Method>,
    RequestError<Method> | EnvironmentRpcUnavailableError
  >(runtime, { ...options, execute: (input) => request(options.tag, input) })

/** Follows a stream of the computer. Its cells stay marked as waiting: the stream may always say more. */
const createEnvironmentSubscriptionAtomFamily = <R, ER, Input, A, E>(
  runtime: ConnectionRuntime<R, ER>,
  options: {
    readonly label: string
    readonly subscribe: (
      input: Input
    ) => Stream.Stream<A, E, R | EnvironmentRegistry | EnvironmentSupervisor | AtomRegistry>
    readonly idleTtlMs?: number
  }
) => {
  const cells = Atom.family((key: string) => {
    const { environmentId, input } = fromKey<Input>(key)
    return runtime
      .atom(() => followStreamInEnvironment(environmentId, options.subscribe(input)))
      .pipe(
        Atom.setIdleTTL(options.idleTtlMs ?? DEFAULT_IDLE_TTL_MS),
        Atom.withLabel(`${options.label}:${key}`)
      )
  })
  return (target: EnvironmentInput<Input>) => cells(environmentRpcKey(target))
}

export const createEnvironmentRpcSubscriptionAtomFamily = <
  R,
  ER,
  Method extends StreamMethod,
  A = StreamItem<Method>
>(
  runtime: ConnectionRuntime<R, ER>,
  options: {
    readonly label: string
    readonly tag: Method
    readonly idleTtlMs?: number
    readonly transform?: (
      stream: Stream.Stream<StreamItem<Method>, StreamError<Method>, EnvironmentSupervisor>
    ) => Stream.Stream<A, StreamError<Method>, EnvironmentSupervisor>
  }
) => {
  const transform =
    options.transform ??
    ((stream) => stream as unknown as Stream.Stream<A, StreamError<Method>, EnvironmentSupervisor>)
  return createEnvironmentSubscriptionAtomFamily(runtime, {
    ...options,
    subscribe: (input: MethodInput<Method>) => transform(subscribe(options.tag, input))
  })
}

interface EnvironmentCommandPolicy<Input> {
  readonly label: string
  readonly scheduler?: AtomCommandScheduler
  readonly concurrency?: CommandConcurrency<EnvironmentInput<Input>>
}

type EnvironmentCommand<Input, A, E> = AtomCommand<EnvironmentInput<Input>, A, E>

/** Does not wait for a connection: a call to a computer that is away fails at once. */
export const createEnvironmentCommand = <R, ER, Input, A, E>(
  runtime: ConnectionRuntime<R, ER>,
  options: EnvironmentCommandPolicy<Input> & {
    readonly execute: (
      input: Input,
      registry: AtomRegistry,
      environmentId: EnvironmentId
    ) => Effect.Effect<A, E, R | EnvironmentRegistry | EnvironmentSupervisor | CellServices>
  }
): EnvironmentCommand<Input, A, E | ER | EnvironmentNotRegisteredError> =>
  createRuntimeCommand(runtime, {
    ...options,
    execute: ({ environmentId, input }: EnvironmentInput<Input>, registry) =>
      runInEnvironment(environmentId, options.execute(input, registry, environmentId))
  })

export const createEnvironmentRpcCommand = <R, ER, Method extends RequestMethod, E = never>(
  runtime: ConnectionRuntime<R, ER>,
  options: EnvironmentCommandPolicy<MethodInput<Method>> & {
    readonly tag: Method
    /** How long the computer may take. */
    readonly limit?: Duration.Input | undefined
    /** Called after an answer. The effect that it returns is part of the command, and can still fail it. */
    readonly onSuccess?: (
      call: EnvironmentInput<MethodInput<Method>>,
      registry: AtomRegistry
    ) => Effect.Effect<unknown, E, R | EnvironmentRegistry | EnvironmentSupervisor | CellServices> | undefined
    /** Called as the request begins. The effect that it returns runs at the end, with or without success. */
    readonly onSettled?: (
      call: EnvironmentInput<MethodInput<Method>>,
      registry: AtomRegistry
    ) =>
      | Effect.Effect<unknown, never, R | EnvironmentRegistry | EnvironmentSupervisor | CellServices>
      | undefined
  }
) =>
  createEnvironmentCommand(runtime, {
    ...options,
    execute: (input: MethodInput<Method>, registry, environmentId) =>
      Effect.suspend(() => {
        const call = { environmentId, input }
        const atEnd = options.onSettled?.(call, registry) ?? Effect.void
        return request(options.tag, input, options.limit).pipe(
          Effect.tap(() => options.onSuccess?.(call, registry) ?? Effect.void),
          Effect.ensuring(atEnd)
        )
      })
  })

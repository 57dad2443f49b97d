import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import type * as Reactivity from "effect/reactivity/Reactivity"
import type * as Scope from "effect/Scope"
import {
  type LogSink,
  platformLog,
  reportAtomCommandResult,
  type ReportOptions,
  settleAsyncResult,
  settleAtomCommandResult
} from "./commandResult.ts"
import {
  type AtomCommandScheduler,
  type CommandConcurrency,
  createAtomCommandScheduler
} from "./commandScheduler.ts"
import { isStale } from "./freshness.ts"

/** A named piece of work. Running it never throws and never rejects: the result says how it ended. */
export interface AtomCommand<Input, A, E> {
  readonly label: string
  readonly run: (registry: AtomRegistry.AtomRegistry, input: Input) => Promise<AsyncResult.AsyncResult<A, E>>
}

/** What cells and commands of a runtime may ask for besides its own services. */
export type CellServices = Scope.Scope | AtomRegistry.AtomRegistry | Reactivity.Reactivity

interface RuntimeCommandOptions<Input, A, E, R> {
  readonly label: string
  /** Called for runs that really start: not for those that joined another, or were overtaken. */
  readonly execute: (
    input: Input,
    registry: AtomRegistry.AtomRegistry
  ) => Effect.Effect<A, E, R | CellServices>
  /** Pass one scheduler to several commands to make their keys interact. */
  readonly scheduler?: AtomCommandScheduler | undefined
  readonly concurrency?: CommandConcurrency<Input> | undefined
}

const PARALLEL = { mode: "parallel" } as const

export const createRuntimeCommand = <R, ER, Input, A, E>(
  runtime: Atom.AtomRuntime<R, ER>,
  options: RuntimeCommandOptions<Input, A, E, R>
): AtomCommand<Input, A, E | ER> => {
  const scheduler = options.scheduler ?? createAtomCommandScheduler()
  const execute = (registry: AtomRegistry.AtomRegistry, input: Input) =>
    executeAtomQuery(
      registry,
      runtime.atom(() => options.execute(input, registry)).pipe(Atom.withLabel(options.label)),
      { reportFailure: false, reportDefect: false }
    )
  return {
    label: options.label,
    run: (registry, input) =>
      settleAtomCommandResult(() =>
        scheduler.schedule(registry, options.concurrency ?? PARALLEL, input, () => execute(registry, input))
      )
  }
}

export const runAtomCommand = async <Input, A, E>(
  registry: AtomRegistry.AtomRegistry,
  command: AtomCommand<Input, A, E>,
  input: Input,
  options: ReportOptions = {},
  log: LogSink = platformLog
): Promise<AsyncResult.AsyncResult<A, E>> => {
  const result = await settleAtomCommandResult(() => command.run(registry, input))
  reportAtomCommandResult(result, { ...options, label: options.label ?? command.label }, log)
  return result
}

export interface QueryOptions extends ReportOptions {
  /** Run a settled cell again first, however fresh it is. One that is running already is not started a second time. */
  readonly refresh?: boolean | undefined
  readonly signal?: AbortSignal | undefined
}

/** Waits for a cell's settled value once. One that has gone stale is run again first. */
export const executeAtomQuery = <A, E>(
  registry: AtomRegistry.AtomRegistry,
  cell: Atom.Atom<AsyncResult.AsyncResult<A, E>>,
  options: QueryOptions = {},
  log: LogSink = platformLog
): Promise<AsyncResult.AsyncResult<A, E>> =>
  executeAtomCommand(
    async () => {
      const unmount = registry.mount(cell)
      try {
        const current = registry.get(cell)
        const isSettled = !AsyncResult.isInitial(current) && !current.waiting
        if (isSettled && (options.refresh === true || isStale(cell, current))) registry.refresh(cell)
        return await Effect.runPromiseExit(
          AtomRegistry.getResult(registry, cell, { suspendOnWaiting: true }),
          options.signal === undefined ? undefined : { signal: options.signal }
        )
      } finally {
        unmount()
      }
    },
    options,
    log
  )

const executeAtomCommand = async <A, E>(
  run: () => Promise<Exit.Exit<A, E>>,
  options: ReportOptions = {},
  log: LogSink = platformLog
): Promise<AsyncResult.AsyncResult<A, E>> => {
  const result = await settleAsyncResult(run)
  reportAtomCommandResult(result, options, log)
  return result
}

/**
 * Puts one step of a larger operation under a scheduler, so that it queues behind, or merges with, the runs of
 * commands with the same key. Fails with exactly what the step failed with.
 */
export const scheduleAtomCommandEffect = <Input, A, E, R>(
  registry: AtomRegistry.AtomRegistry,
  scheduler: AtomCommandScheduler,
  concurrency: CommandConcurrency<Input>,
  input: Input,
  operation: Effect.Effect<A, E, R>
): Effect.Effect<A, E, R> =>
  Effect.gen(function* () {
    const context = yield* Effect.context<R>()
    const result = yield* Effect.promise((signal) =>
      scheduler.schedule(registry, concurrency, input, () =>
        settleAsyncResult(() => Effect.runPromiseExit(Effect.provideContext(operation, context), { signal }))
      )
    )
    return yield* AsyncResult.toExit(result) as Exit.Exit<A, E>
  })

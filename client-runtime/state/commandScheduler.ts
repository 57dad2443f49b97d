import * as Cause from "effect/Cause"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import type { AtomRegistry } from "effect/reactivity/AtomRegistry"

/**
 * How runs with an equal key go together:
 * - parallel: not at all
 * - singleFlight: a call that comes while one runs gets its result
 * - serial: one after another, in the order of the calls, whether or not the one before succeeded
 * - latest: while one runs, all later calls merge into a single next run of the newest, and share its result
 */
export type CommandConcurrency<Input> =
  | { readonly mode: "parallel" }
  | { readonly mode: "singleFlight" | "serial" | "latest"; readonly key: (input: Input) => unknown }

type CommandExecution<A, E> = () => Promise<AsyncResult.AsyncResult<A, E>>

/** Commands that share a scheduler and return equal keys wait for each other. */
export interface AtomCommandScheduler {
  readonly schedule: <Input, A, E>(
    registry: AtomRegistry,
    concurrency: CommandConcurrency<Input>,
    input: Input,
    execute: CommandExecution<A, E>
  ) => Promise<AsyncResult.AsyncResult<A, E>>
}

type AnyExecution = CommandExecution<any, any>
type AnyRun = ReturnType<AnyExecution>

/** The next run for one key of the mode "latest". The slot exists for as long as a command with that key runs. */
interface LatestSlot {
  pending: { execute: AnyExecution; readonly waiting: Array<(result: Awaited<AnyRun>) => void> } | undefined
}

export const createAtomCommandScheduler = (): AtomCommandScheduler => {
  const tables = new WeakMap<
    AtomRegistry,
    {
      readonly serial: Map<unknown, AnyRun>
      readonly singleFlight: Map<unknown, AnyRun>
      readonly latest: Map<unknown, LatestSlot>
    }
  >()

  const tablesOf = (registry: AtomRegistry) => {
    let own = tables.get(registry)
    if (own === undefined) {
      own = { serial: new Map(), singleFlight: new Map(), latest: new Map() }
      tables.set(registry, own)
    }
    return own
  }

  return {
    schedule: (registry, concurrency, input, execute) => {
      if (concurrency.mode === "parallel") return execute()
      const key = concurrency.key(input)
      const { latest, serial, singleFlight } = tablesOf(registry)
      switch (concurrency.mode) {
        case "singleFlight":
          return singleFlight.get(key) ?? remember(singleFlight, key, execute())
        case "serial": {
          const previous = serial.get(key)
          return remember(serial, key, previous === undefined ? execute() : previous.then(execute, execute))
        }
        default:
          return runLatest(latest, key, execute)
      }
    }
  }
}

const remember = (table: Map<unknown, AnyRun>, key: unknown, run: AnyRun): AnyRun => {
  table.set(key, run)
  const forget = () => {
    if (table.get(key) === run) table.delete(key)
  }
  run.then(forget, forget)
  return run
}

const runLatest = (slots: Map<unknown, LatestSlot>, key: unknown, execute: AnyExecution): AnyRun =>
  new Promise((resolve) => {
    const running = slots.get(key)
    const slot: LatestSlot = running ?? { pending: undefined }
    slot.pending = { execute, waiting: [...(slot.pending?.waiting ?? []), resolve] }
    if (running !== undefined) return
    slots.set(key, slot)
    void drain(slots, key, slot)
  })

const drain = async (slots: Map<unknown, LatestSlot>, key: unknown, slot: LatestSlot) => {
  while (slot.pending !== undefined) {
    const { execute, waiting } = slot.pending
    slot.pending = undefined
    let result: Awaited<AnyRun>
    try {
      result = await execute()
    } catch (defect) {
      result = AsyncResult.failure(Cause.die(defect))
    }
    for (const resolve of waiting) resolve(result)
  }
  slots.delete(key)
}

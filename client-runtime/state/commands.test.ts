import { settled } from "@quarnix/shared/settled.testing"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { describe, expect, it } from "vitest"
import {
  isAtomCommandInterrupted,
  mapAtomCommandResult,
  settlePromise,
  squashAtomCommandFailure
} from "./commandResult.ts"
import {
  createRuntimeCommand,
  executeAtomQuery,
  runAtomCommand,
  scheduleAtomCommandEffect
} from "./commands.ts"
import { createAtomCommandScheduler } from "./commandScheduler.ts"

const runtime = Atom.runtime(Layer.empty)

/** Runs that end when the test says so, in the order in which they started. */
const controlled = (mode: "parallel" | "singleFlight" | "serial" | "latest") => {
  const started: Array<string> = []
  const ends = new Map<string, (exit: Effect.Effect<string, string>) => void>()
  const registry = AtomRegistry.make()
  const command = createRuntimeCommand(runtime, {
    label: "test",
    concurrency: mode === "parallel" ? { mode } : { mode, key: (input: string) => input[0] },
    execute: (input: string) =>
      Effect.callback<string, string>((resume) => {
        started.push(input)
        ends.set(input, resume)
      })
  })
  const outcome = async (input: string) => {
    const result = await command.run(registry, input)
    return AsyncResult.isFailure(result) ? squashAtomCommandFailure(result) : AsyncResult.getOrThrow(result)
  }
  const end = async (
    input: string,
    exit: Effect.Effect<string, string> = Effect.succeed(`${input} done`)
  ) => {
    ends.get(input)!(exit)
    await settled()
  }
  return { started, outcome, end }
}

describe("runs with one key", () => {
  it("all run, in parallel", async () => {
    const { started, outcome, end } = controlled("parallel")
    const all = Promise.all([outcome("a1"), outcome("a2")])
    await settled()
    expect(started).toEqual(["a1", "a2"])
    await end("a2")
    await end("a1")
    expect(await all).toEqual(["a1 done", "a2 done"])
  })

  it("share the one in flight, and start anew after it", async () => {
    const { started, outcome, end } = controlled("singleFlight")
    const both = Promise.all([outcome("a1"), outcome("a2")])
    await settled()
    await end("a1", Effect.fail("broken"))
    expect(await both).toEqual(["broken", "broken"])
    const third = outcome("a3")
    await settled()
    expect(started).toEqual(["a1", "a3"])
    await end("a3")
    expect(await third).toBe("a3 done")
  })

  it("queue, whatever became of the one before, and hold back no other key", async () => {
    const { started, outcome, end } = controlled("serial")
    const all = Promise.all([outcome("a1"), outcome("a2"), outcome("b1"), outcome("a3")])
    await settled()
    expect(started).toEqual(["a1", "b1"])
    await end("a1", Effect.fail("broken"))
    await end("a2", Effect.die("worse"))
    const pressedAgain = outcome("a4")
    await settled()
    expect(started).toEqual(["a1", "b1", "a2", "a3"])
    await end("a3")
    await end("b1")
    await end("a4")
    expect([...(await all), await pressedAgain]).toEqual(["broken", "worse", "b1 done", "a3 done", "a4 done"])
  })

  it("merge behind the running one into the newest", async () => {
    const { started, outcome, end } = controlled("latest")
    const all = Promise.all([outcome("a1"), outcome("a2"), outcome("a3")])
    await settled()
    await end("a1", Effect.die("broken"))
    await end("a3")
    expect(started).toEqual(["a1", "a3"])
    expect(await all).toEqual(["broken", "a3 done", "a3 done"])
    void outcome("a4")
    await settled()
    expect(started).toEqual(["a1", "a3", "a4"])
  })
})

describe("a query", () => {
  const counting = () => {
    let runs = 0
    const cell = Atom.keepAlive(
      runtime.atom(() => Effect.promise(() => Promise.resolve(++runs)).pipe(Effect.delay("2 millis")))
    )
    return { cell, registry: AtomRegistry.make() }
  }

  it("answers from a settled cell, and runs it again only when asked", async () => {
    const { cell, registry } = counting()
    const values = []
    for (const refresh of [false, false, true]) {
      values.push(AsyncResult.getOrThrow(await executeAtomQuery(registry, cell, { refresh })))
    }
    expect(values).toEqual([1, 1, 2])
  })

  it("does not start a running cell a second time", async () => {
    const { cell, registry } = counting()
    registry.mount(cell)
    expect(AsyncResult.getOrThrow(await executeAtomQuery(registry, cell, { refresh: true }))).toBe(1)
  })

  it("ends without a word when it is cancelled", async () => {
    const lines: Array<string> = []
    const log = { warn: (line: string) => lines.push(line), error: (line: string) => lines.push(line) }
    const result = await executeAtomQuery(
      AtomRegistry.make(),
      runtime.atom(Effect.never),
      { signal: AbortSignal.timeout(2) },
      log
    )
    expect(isAtomCommandInterrupted(result)).toBe(true)
    expect(lines).toEqual([])
  })
})

it.each([
  ["a typed failure", Cause.fail("x"), {}, ["warn [atom-command] save failed"]],
  ["a typed failure that the caller shows", Cause.fail("x"), { reportFailure: false }, []],
  ["a defect all the same", Cause.die("x"), { reportFailure: false }, ["error [atom-command] save defected"]],
  [
    "a defect above a failure",
    Cause.combine(Cause.fail("x"), Cause.die("y")),
    {},
    ["error [atom-command] save defected"]
  ],
  ["nothing of an interruption", Cause.interrupt(), {}, []]
])("logs %s", async (_, cause, options, expected) => {
  const lines: Array<string> = []
  const command = createRuntimeCommand(runtime, { label: "save", execute: () => Effect.failCause(cause) })
  await runAtomCommand(AtomRegistry.make(), command, null, options, {
    warn: (line) => lines.push(`warn ${line}`),
    error: (line) => lines.push(`error ${line}`)
  })
  expect(lines).toEqual(expected)
})

it("keeps a step's typed failure when the step waits behind commands", async () => {
  const step = scheduleAtomCommandEffect(
    AtomRegistry.make(),
    createAtomCommandScheduler(),
    { mode: "serial", key: () => "computer" },
    null,
    Effect.fail("refused" as const)
  )
  expect(await Effect.runPromise(Effect.flip(step))).toBe("refused")
})

it.each([
  ["a value", async () => 1, AsyncResult.success(2)],
  ["a rejection", () => Promise.reject("broken"), AsyncResult.failure(Cause.die("broken"))],
  [
    "what is thrown at once",
    () => {
      throw "broken"
    },
    AsyncResult.failure(Cause.die("broken"))
  ]
])("settles %s", async (_, run: () => Promise<number>, expected) => {
  const result = mapAtomCommandResult(await settlePromise(run), (value) => value + 1)
  expect(AsyncResult.toExit(result)).toEqual(AsyncResult.toExit(expected))
})

it("changes no value of before a failure", () => {
  const failed = AsyncResult.failureWithPrevious(Cause.fail("x"), {
    previous: Option.some(AsyncResult.success(1))
  })
  expect(AsyncResult.value(mapAtomCommandResult(failed, String))).toEqual(Option.none())
})

import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { RpcClientError } from "effect/rpc/RpcClientError"
import { SocketCloseError } from "effect/socket/Socket"
import * as Stream from "effect/Stream"
import { setFlagsFromString } from "node:v8"
import { runInNewContext } from "node:vm"
import { describe, expect, it } from "vitest"
import { ConnectionBlockedError } from "../connection/errors.ts"
import { connectionByHand } from "../connection/supervisor.testing.ts"
import { EnvironmentSupervisor } from "../connection/supervisor.ts"
import { fakeSession } from "../rpc/session.testing.ts"
import { squashAtomCommandFailure } from "./commandResult.ts"
import { executeAtomQuery } from "./commands.ts"
import {
  createEnvironmentQueryAtomFamily,
  createEnvironmentRpcCommand,
  runStreamInEnvironment
} from "./environmentCells.ts"

const setup = (options: { readonly staleTimeMs?: number; readonly idleTtlMs?: number } = {}) => {
  const office = Effect.runSync(connectionByHand)
  const cells = AtomRegistry.make()
  const inputs: Array<unknown> = []
  const answers: Array<Effect.Effect<never, RpcClientError>> = []
  const runtime = Atom.runtime(office.registry)
  const query = createEnvironmentQueryAtomFamily(runtime, {
    label: "test",
    ...options,
    execute: (input: unknown) => Effect.suspend(() => answers.shift() ?? Effect.succeed(inputs.push(input)))
  })
  const move = async (step: Effect.Effect<void>) => {
    Effect.runSync(step)
    await settled()
  }
  const connect = () => move(office.connected(fakeSession({})))
  return { office, cells, inputs, answers, runtime, query, move, connect }
}

const brief = (result: AsyncResult.AsyncResult<unknown, unknown>) => {
  const waiting = result.waiting ? " waiting" : ""
  if (AsyncResult.isSuccess(result)) return `${result.value as string}${waiting}`
  if (!AsyncResult.isFailure(result)) return "nothing yet"
  return `${(squashAtomCommandFailure(result) as Error).message}${waiting}`
}

describe("a query of a computer", () => {
  it("runs once for each connection, and keeps its answer in between", async () => {
    const { cells, connect, move, office, query } = setup()
    const cell = query({ environmentId: office.environmentId, input: 1 })
    cells.mount(cell)
    await settled()
    expect(brief(cells.get(cell))).toBe("nothing yet")
    await connect()
    expect(brief(cells.get(cell))).toBe("1")
    await move(office.lost({ phase: "backoff" }))
    expect(brief(cells.get(cell))).toBe("1 waiting")
    await move(office.lost({ phase: "connecting" }))
    await connect()
    expect(brief(cells.get(cell))).toBe("2")
  })

  it("waits for the next connection when it loses the one it asked on", async () => {
    const { answers, cells, connect, move, office, query } = setup()
    const cell = query({ environmentId: office.environmentId, input: 1 })
    cells.mount(cell)
    answers.push(Effect.fail(new RpcClientError({ reason: new SocketCloseError({ code: 1006 }) })))
    await connect()
    expect(brief(cells.get(cell))).toBe("nothing yet")
    await move(office.lost({ phase: "backoff" }))
    await connect()
    expect(brief(cells.get(cell))).toBe("1")
  })

  it("says why the computer cannot be reached", async () => {
    const { cells, move, office, query } = setup()
    const cell = query({ environmentId: office.environmentId, input: 1 })
    cells.mount(cell)
    await move(office.lost({ phase: "offline" }))
    expect(brief(cells.get(cell))).toBe("Environment office is offline.")
    const lastFailure = new ConnectionBlockedError({ reason: "permission", detail: "no access" })
    await move(office.lost({ phase: "blocked", lastFailure }))
    expect(brief(cells.get(cell))).toBe("no access")
  })

  it("waits for a computer that is not registered", async () => {
    const { cells, connect, query } = setup()
    const cell = query({ environmentId: EnvironmentId.make("other"), input: 1 })
    cells.mount(cell)
    await connect()
    expect(brief(cells.get(cell))).toBe("nothing yet")
  })

  it.each([
    ["fresh", 1000, 1],
    ["stale", 0, 2]
  ])("opened again on a %s answer", async (_, staleTimeMs, runs) => {
    const { cells, connect, inputs, office, query } = setup({ staleTimeMs })
    const cell = query({ environmentId: office.environmentId, input: 1 })
    const close = cells.mount(cell)
    await connect()
    const before = inputs.length
    close()
    await settled()
    cells.mount(cell)
    await settled()
    expect(inputs.length - before).toBe(runs - 1)
  })

  it("keeps its answer for a screen that opens again, also when the engine has cleared its memory meanwhile", async () => {
    const { cells, connect, inputs, office, query } = setup()
    const look = async () => {
      const close = cells.mount(query({ environmentId: office.environmentId, input: 1 }))
      await settled()
      close()
      await settled()
    }
    await connect()
    await look()
    setFlagsFromString("--expose-gc")
    runInNewContext("gc")()
    await look()
    expect(inputs).toEqual([1])
  })

  it.each([
    ["fresh", 1000, [1, 1, 1]],
    // The screen asks too when it opens.
    ["stale", 0, [1, 2, 4]]
  ])("asked once on a %s answer, whether or not a screen shows it", async (_, staleTimeMs, expected) => {
    const { cells, connect, office, query } = setup({ staleTimeMs })
    const cell = query({ environmentId: office.environmentId, input: 1 })
    const ask = async () => AsyncResult.getOrThrow(await executeAtomQuery(cells, cell))
    const first = ask()
    await connect()
    const answers = [await first, await ask()]
    cells.mount(cell)
    await settled()
    answers.push(await ask())
    expect(answers).toEqual(expected)
  })

  it("is given its input as the key says it", async () => {
    const { cells, connect, inputs, office, query } = setup()
    const { environmentId } = office
    expect(query({ environmentId, input: { a: 1, b: undefined } })).toBe(
      query({ environmentId, input: { a: 1 } })
    )
    cells.mount(query({ environmentId, input: undefined }))
    cells.mount(query({ environmentId, input: { a: 1, b: undefined } }))
    await connect()
    expect(inputs).toEqual([null, { a: 1 }])
  })
})

it("a command for a computer that is away fails at once", async () => {
  const { cells, office, runtime } = setup()
  const command = createEnvironmentRpcCommand(runtime, { label: "probe", tag: WS_METHODS.serverProbe })
  const run = async (environmentId: EnvironmentId) =>
    brief(await command.run(cells, { environmentId, input: {} }))
  expect(await run(office.environmentId)).toBe("办公室电脑 is not connected.")
  expect(await run(EnvironmentId.make("other"))).toBe("Environment other is not registered.")
})

describe("what a command adds to its request", () => {
  it.each([
    ["an answer", Effect.succeed({}), undefined, ["begins", "succeeded", "ended"], "success"],
    ["a refusal", Effect.die("refused"), undefined, ["begins", "ended"], "refused"],
    [
      "an answer that leads to a failure",
      Effect.succeed({}),
      "full",
      ["begins", "succeeded", "ended"],
      "full"
    ]
  ])("after %s", async (_, answer, problem, expected, outcome) => {
    const { cells, move, office, runtime } = setup()
    await move(office.connected(fakeSession({ client: { [WS_METHODS.serverProbe]: () => answer } as never })))
    const steps: Array<string> = []
    const note = (step: string) => Effect.sync(() => void steps.push(step))
    const command = createEnvironmentRpcCommand(runtime, {
      label: "probe",
      tag: WS_METHODS.serverProbe,
      onSuccess: ({ environmentId }) =>
        Effect.andThen(
          note(environmentId === office.environmentId ? "succeeded" : environmentId),
          problem === undefined ? Effect.void : Effect.fail(problem)
        ),
      onSettled: () => {
        steps.push("begins")
        return note("ended")
      }
    })
    const result = await command.run(cells, { environmentId: office.environmentId, input: {} })
    expect(steps).toEqual(expected)
    expect(AsyncResult.isFailure(result) ? squashAtomCommandFailure(result) : "success").toBe(outcome)
  })

  it("is nothing where the computer is not registered", async () => {
    const { cells, runtime } = setup()
    let begun = 0
    const command = createEnvironmentRpcCommand(runtime, {
      label: "probe",
      tag: WS_METHODS.serverProbe,
      onSettled: () => void begun++
    })
    await command.run(cells, { environmentId: EnvironmentId.make("other"), input: {} })
    expect(begun).toBe(0)
  })
})

it("a stream that runs once fails for a computer that is not registered", async () => {
  const { office } = setup()
  const names = Stream.fromEffect(Effect.map(EnvironmentSupervisor, ({ target }) => target.label))
  const run = (environmentId: EnvironmentId) =>
    Effect.runPromise(
      Stream.runCollect(runStreamInEnvironment(environmentId, names)).pipe(
        Effect.catch(({ message }) => Effect.succeed([message])),
        Effect.provide(office.registry)
      )
    )
  expect(await run(office.environmentId)).toEqual(["办公室电脑"])
  expect(await run(EnvironmentId.make("other"))).toEqual(["Environment other is not registered."])
})

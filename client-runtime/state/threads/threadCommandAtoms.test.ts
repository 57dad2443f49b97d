import { CommandId, ThreadId } from "@quarnix/contracts/identifiers"
import {
  ORCHESTRATION_WS_METHODS,
  OrchestrationDispatchCommandError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as SecureRandom from "effect/crypto/SecureRandom"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { expect, it } from "vitest"
import { connectionByHand } from "../../connection/supervisor.testing.ts"
import { fakeSession } from "../../rpc/session.testing.ts"
import { createThreadEnvironmentAtoms } from "./threadCommandAtoms.ts"

type Sent = Readonly<Record<string, unknown>>

/** A computer that answers each command when the test says so. */
const setup = () => {
  const office = Effect.runSync(connectionByHand)
  const sent: Array<Sent> = []
  const receipts: Array<Deferred.Deferred<{ readonly sequence: number }, OrchestrationDispatchCommandError>> =
    []
  const session = fakeSession({
    client: {
      [ORCHESTRATION_WS_METHODS.dispatchCommand]: (command: Sent) =>
        Effect.gen(function* () {
          const receipt = yield* Deferred.make<
            { readonly sequence: number },
            OrchestrationDispatchCommandError
          >()
          sent.push(command)
          receipts.push(receipt)
          return yield* Deferred.await(receipt)
        })
    } as never
  })
  Effect.runSync(office.connected(session))
  const random = Layer.succeed(
    SecureRandom.SecureRandom,
    SecureRandom.make((size) => crypto.getRandomValues(new Uint8Array(size)))
  )
  const threads = createThreadEnvironmentAtoms(Atom.runtime(Layer.merge(office.registry, random)))
  return { ...office, sent, receipts, threads, cells: AtomRegistry.make() }
}

const threadId = ThreadId.make("t")

it("sends the commands of one thread one after another, and keeps no other thread waiting", async () => {
  const { cells, environmentId, receipts, sent, threads } = setup()
  const types = () => sent.map(({ threadId: id, type }) => `${String(id)} ${String(type)}`)
  const archive = threads.archive.run(cells, { environmentId, input: { threadId } })
  const stop = threads.interruptTurn.run(cells, { environmentId, input: { threadId } })
  void threads.pin.run(cells, { environmentId, input: { threadId: ThreadId.make("u") } })
  await settled()
  expect(types()).toEqual(["t thread.archive", "u thread.pin"])

  Effect.runSync(Deferred.fail(receipts[0]!, new OrchestrationDispatchCommandError({ message: "no" })))
  expect(AsyncResult.isFailure(await archive)).toBe(true)
  await settled()
  expect(types().at(-1)).toBe("t thread.turn.interrupt")
  Effect.runSync(Deferred.succeed(receipts[2]!, { sequence: 9 }))
  expect(AsyncResult.getOrThrow(await stop)).toEqual({ sequence: 9 })
})

it("stamps a command unless its sender has, and lets nobody change what it is", async () => {
  const { cells, environmentId, receipts, sent, threads } = setup()
  const commandId = CommandId.make("again")
  const createdAt = "2026-01-01T00:00:00.000Z"
  const runs = [
    threads.settle.run(cells, { environmentId, input: { threadId, type: "thread.delete" } as never }),
    threads.stopSession.run(cells, { environmentId, input: { threadId } }),
    threads.stopSession.run(cells, { environmentId, input: { threadId, commandId, createdAt } })
  ]
  for (const run of runs) {
    await settled()
    Effect.runSync(Deferred.succeed(receipts.at(-1)!, { sequence: 1 }))
    await run
  }
  const uuid = expect.stringMatching(/^[0-9a-f]{8}-[0-9a-f]{4}-4/)
  expect(sent).toEqual([
    { threadId, type: "thread.settle", commandId: uuid },
    {
      threadId,
      type: "thread.session.stop",
      commandId: uuid,
      createdAt: expect.stringMatching(/^\d{4}-.*Z$/)
    },
    { threadId, type: "thread.session.stop", commandId, createdAt }
  ])
  expect(sent[0]!["commandId"]).not.toBe(sent[1]!["commandId"])
})

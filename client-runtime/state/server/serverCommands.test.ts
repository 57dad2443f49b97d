import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { expect, it } from "vitest"
import { connectionByHand } from "../../connection/supervisor.testing.ts"
import { fakeSession } from "../../rpc/session.testing.ts"
import { createAtomCommandScheduler } from "../commandScheduler.ts"
import { createServerCommands } from "./serverCommands.ts"
import { usagePriceSignature } from "./serverQueries.ts"

/** A server that answers each call with the call itself, when the test says so. */
const setup = () => {
  const office = Effect.runSync(connectionByHand)
  const calls: Array<{ readonly text: string; readonly answer: Deferred.Deferred<string> }> = []
  const client = new Proxy(
    {},
    {
      get: (_, method) => (input: unknown) =>
        Effect.gen(function* () {
          const answer = yield* Deferred.make<string>()
          const text = `${String(method)} ${JSON.stringify(input)}`
          calls.push({ text, answer })
          return yield* Deferred.await(answer)
        })
    }
  )
  Effect.runSync(office.connected(fakeSession({ client })))
  const commands = createServerCommands(Atom.runtime(office.registry), createAtomCommandScheduler())
  const answer = async (index: number) => {
    const { answer: pending, text } = calls[index]!
    Effect.runSync(Deferred.succeed(pending, text))
    await settled()
  }
  const sent = () => calls.map(({ text }) => text)
  return { environmentId: office.environmentId, cells: AtomRegistry.make(), commands, answer, sent }
}

it("installs several providers at once, and none of them twice", async () => {
  const { answer, cells, commands, environmentId, sent } = setup()
  const install = (id: string) =>
    commands.startProviderInstall.run(cells, {
      environmentId,
      input: { instanceId: ProviderInstanceId.make(id) }
    })
  const results = [install("a"), install("b"), install("a")]
  await settled()
  const [a, b] = ["a", "b"].map((id) => `${WS_METHODS.providerInstallStart} {"instanceId":"${id}"}`)
  expect(sent()).toEqual([a, b])
  await answer(0)
  await answer(1)
  expect((await Promise.all(results)).map((result) => AsyncResult.getOrThrow(result))).toEqual([a, b, a])
})

it("changes a server one step at a time", async () => {
  const { answer, cells, commands, environmentId, sent } = setup()
  void commands.removeKeybinding.run(cells, { environmentId, input: {} as never })
  void commands.updateSettings.run(cells, { environmentId, input: { patch: {} } })
  await settled()
  expect(sent()).toHaveLength(1)
  await answer(0)
  expect(sent()[1]).toContain(WS_METHODS.serverUpdateSettings)
})

it("tells prices apart by what they are, not by their order", () => {
  const price = { inputCostPerMillionTokens: 1, outputCostPerMillionTokens: 2 }
  const of = (usagePriceOverrides: Record<string, typeof price>) =>
    usagePriceSignature({ usagePriceOverrides })
  expect(of({ b: price, a: price })).toBe(of({ a: price, b: price }))
  expect(of({ a: price })).not.toBe(of({ a: { ...price, outputCostPerMillionTokens: 3 } }))
  expect(usagePriceSignature(null)).toBe(of({}))
})

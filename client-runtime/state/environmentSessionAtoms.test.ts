import * as Effect from "effect/Effect"
import * as FetchHttpClient from "effect/http/FetchHttpClient"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { expect, it } from "vitest"
import { preparedConnectionFixture } from "../connection/preparedConnection.testing.ts"
import type { PreparedConnection } from "../connection/preparedConnection.ts"
import { connectionByHand } from "../connection/supervisor.testing.ts"
import { createEnvironmentSessionAtoms } from "./environmentSessionAtoms.ts"

const answer = {
  authenticated: false,
  auth: {
    policy: "remote-reachable",
    bootstrapMethods: ["one-time-token"],
    sessionMethods: ["bearer-access-token"],
    sessionCookieName: "s"
  }
}

it("asks a computer for its session state on each connection, but never past the relay", async () => {
  // Loaded with the first request, which takes longer here than the test waits.
  await import("../authorization/environmentHttpClient.ts")
  const office = Effect.runSync(connectionByHand)
  const asked: Array<string> = []
  const fetch = async (url: URL) => {
    asked.push(url.host)
    return Response.json(answer)
  }
  const http = Layer.provide(
    FetchHttpClient.layer,
    Layer.succeed(FetchHttpClient.Fetch, fetch as unknown as typeof globalThis.fetch)
  )
  const session = createEnvironmentSessionAtoms(Atom.runtime(Layer.merge(office.registry, http)))
  const cell = session.sessionStateValueAtom(office.environmentId)
  const cells = AtomRegistry.make()
  cells.mount(cell)
  const prepare = async (parts: Parameters<typeof preparedConnectionFixture>[0] | null) => {
    const prepared = Option.map(Option.fromNullOr(parts), preparedConnectionFixture)
    await Effect.runPromise(
      SubscriptionRef.set<Option.Option<PreparedConnection>>(office.supervisor.prepared, prepared)
    )
    await new Promise((resolve) => setTimeout(resolve, 20))
    return cells.get(cell)?.authenticated
  }

  expect(await prepare({ socketUrl: "wss://relay.test/ws?relay=1&environmentId=office" })).toBe(undefined)
  expect(asked).toEqual([])
  // A computer that no longer knows the phone has answered all the same.
  expect(await prepare({ httpBaseUrl: "http://first.test" })).toBe(false)
  expect(await prepare(null)).toBe(false)
  expect(await prepare({ httpBaseUrl: "http://second.test" })).toBe(false)
  expect(asked).toEqual(["first.test", "second.test"])
})

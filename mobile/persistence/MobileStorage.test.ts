import { assert, describe, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import { layer as secureStorageLayer, MobileSecureStorage } from "./MobileSecureStorage"
import { layer, MobileStorage } from "./MobileStorage"
import type { SavedRemoteConnection } from "./savedRemoteConnection"

const direct: SavedRemoteConnection = {
  environmentId: "a",
  environmentLabel: "办公室电脑",
  pairingUrl: "",
  displayUrl: "",
  httpBaseUrl: "http://a",
  wsBaseUrl: "ws://a",
  bearerToken: "t"
}
const relay: SavedRemoteConnection = {
  ...direct,
  environmentId: "r",
  bearerToken: null,
  relayManaged: true,
  dpopAccessToken: "short-lived"
}

const test = <A, E>(name: string, use: Effect.Effect<A, E, MobileStorage | MobileSecureStorage>) =>
  it.effect(name, () =>
    Effect.gen(function* () {
      const secrets = yield* MobileSecureStorage
      yield* secrets.removeItem("veskora.connections")
      yield* secrets.removeItem("veskora.agent-awareness.device-id")
      yield* use
    }).pipe(Effect.provide(Layer.provideMerge(layer, secureStorageLayer)))
  )

describe("saved connections", () => {
  test(
    "are all kept when saved together, each in its place, without short-lived tokens",
    Effect.gen(function* () {
      const storage = yield* MobileStorage
      yield* Effect.all([storage.saveConnection(direct), storage.saveConnection(relay)], { concurrency: 2 })
      yield* storage.saveConnection({ ...direct, environmentLabel: "新名字" })
      const { dpopAccessToken: _, ...stable } = relay
      assert.deepStrictEqual(yield* storage.loadSavedConnections, [
        { ...direct, environmentLabel: "新名字" },
        stable
      ])
    })
  )

  test(
    "that nothing can use are left out, and text that is no JSON reads as none",
    Effect.gen(function* () {
      const storage = yield* MobileStorage
      const secrets = yield* MobileSecureStorage
      const connections = [{ ...direct, bearerToken: " " }, { environmentId: "" }, null]
      yield* secrets.setItem("veskora.connections", JSON.stringify({ connections }))
      assert.deepStrictEqual(yield* storage.loadSavedConnections, [])
      yield* secrets.setItem("veskora.connections", "{")
      assert.deepStrictEqual(yield* storage.loadSavedConnections, [])
    })
  )
})

test(
  "the device has one id, also when it is first asked for twice at once",
  Effect.gen(function* () {
    const { loadOrCreateAgentAwarenessDeviceId: load } = yield* MobileStorage
    const [first, second] = yield* Effect.all([load, load], { concurrency: 2 })
    assert.strictEqual(first, second)
    assert.match(first, /^[0-9a-f-]{36}$/)
  })
)

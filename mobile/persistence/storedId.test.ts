import { assert, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import { vi } from "vitest"
import { secureStorage } from "../platform/storage/secrets/secureStorage.testing"
import { layer } from "./MobileSecureStorage"
import { storedId } from "./storedId"

it.effect("is the same for all, also when it is first asked for twice at once, and after a restart", () =>
  Effect.gen(function* () {
    const id = storedId("an.id")
    const [first, second] = yield* Effect.all([id, id], { concurrency: 2 })
    assert.match(first, /^[0-9a-f-]{36}$/)
    assert.strictEqual(second, first)
    assert.strictEqual(yield* storedId("an.id"), first)
  }).pipe(Effect.provide(layer))
)

it.effect("is not made anew while it cannot be reached", () =>
  Effect.gen(function* () {
    const id = yield* storedId("an.id.out.of.reach")
    const getItem = vi.spyOn(secureStorage, "getItem").mockRejectedValueOnce(new Error("busy"))
    yield* Effect.flip(storedId("an.id.out.of.reach"))
    getItem.mockRestore()
    assert.strictEqual(yield* storedId("an.id.out.of.reach"), id)
  }).pipe(Effect.provide(layer))
)

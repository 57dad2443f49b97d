import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { sealSyncRecord } from "@quarnix/shared/crypto/syncRecord"
import { webCipher } from "@quarnix/shared/crypto/webCipher"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Atom from "effect/reactivity/Atom"
import { expect, it, vi } from "vitest"
import { layer as databaseLayer } from "../../persistence/database/MobileDatabase"

vi.doMock("../../connection/runtime/connectionRuntime", () => ({
  connectionAtomRuntime: Atom.runtime(Layer.empty)
}))
const { applyMobileSyncRecords } = await import("./applyRecords")

const updatedAt = "2026-05-13T08:00:00.000Z"
const workbench = { generatedAt: updatedAt, today: "2026-05-13", events: [], tasks: [] }
const key = { environmentId: "office", did: "did", syncKey: "A".repeat(43), savedAt: updatedAt }

const recordOf = async (plaintext: string, id = "did:workbench") => {
  const name = { collection: "workbench", id }
  const sealed = {
    ...name,
    cipher: webCipher,
    syncKey: new Uint8Array(32),
    plaintext,
    nonce: new Uint8Array(12)
  }
  return { ...name, alg: "aes-256-gcm-v1", ciphertext: await sealSyncRecord(sealed), updatedAt, seq: 1 }
}

it("one record that no app can read holds up none of the others", async () => {
  const records = [
    await recordOf("{"),
    await recordOf('{"tasks":1}'),
    await recordOf(JSON.stringify(workbench))
  ]
  const registry = Layer.succeed(EnvironmentRegistry, {
    whileRegistered: (_: string, write: Effect.Effect<void>) => Effect.asSome(write)
  } as never)
  const applied = applyMobileSyncRecords(records, { isPaired: () => true, keys: [key] }).pipe(
    Effect.provide(Layer.merge(databaseLayer, registry))
  )
  expect(await Effect.runPromise(applied)).toEqual(["skipped", "skipped", "applied"])
})

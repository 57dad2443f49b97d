import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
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
const { REVENUE_KEY, SNAPSHOT_KEY, storedRevenue, storedWorkbench } = await import("./syncedRecords")

const updatedAt = "2026-05-13T08:00:00.000Z"
const workbench = { generatedAt: updatedAt, today: "2026-05-13", events: [], tasks: [] }
const key = { environmentId: "office", did: "did", syncKey: "A".repeat(43), savedAt: updatedAt }

const recordOf = async (plaintext: string, collection = "workbench", suffix = collection, did = "did") => {
  const name = { collection, id: `${did}:${suffix}` }
  const sealed = {
    ...name,
    cipher: webCipher,
    syncKey: new Uint8Array(32).fill(did === "did" ? 0 : 255),
    plaintext,
    nonce: new Uint8Array(12)
  }
  const ciphertext = await sealSyncRecord(sealed)
  return { ...name, alg: "aes-256-gcm-v1", ciphertext, deletedAt: null, updatedAt, seq: 1 }
}

const registry = Layer.succeed(EnvironmentRegistry, {
  whileRegistered: (_: string, write: Effect.Effect<void>) => Effect.asSome(write)
} as never)

type Records = Parameters<typeof applyMobileSyncRecords>[0]

/** Applies groups of records, one after another. */
const applyAll = (groups: ReadonlyArray<Records>, keys = [key]) =>
  Effect.runPromise(
    Effect.forEach(groups, (records) => applyMobileSyncRecords(records, { isPaired: () => true, keys })).pipe(
      Effect.provide(Layer.merge(databaseLayer, registry))
    )
  )

const apply = async (records: Records, keys = [key]) => (await applyAll([records], keys))[0]

it("one record that no app can read holds up none of the others", async () => {
  const records = await Promise.all(
    ["{", '{"tasks":1}', JSON.stringify(workbench)].map((text) => recordOf(text))
  )
  expect(await apply(records)).toEqual(["skipped", "skipped", "applied"])
})

it("what each of two computers publishes is opened with its own key", async () => {
  const home = { ...key, environmentId: "home", did: "home", syncKey: `${"_".repeat(42)}8` }
  const records = await Promise.all(
    ["did", "home"].map((did) => recordOf(JSON.stringify(workbench), "workbench", "workbench", did))
  )
  expect(await apply(records, [key, home])).toEqual(["applied", "applied"])
})

it("a record is as old as what is sealed in it, whatever the mailbox says", async () => {
  const made = "2026-05-14T08:00:00.000Z"
  const record = await recordOf(JSON.stringify({ ...workbench, generatedAt: made }))
  const news = storedWorkbench.newsAtom(EnvironmentId.make("office"), SNAPSHOT_KEY)
  const end = appAtomRegistry.mount(news)
  await apply([{ ...record, updatedAt: "2026-12-01T08:00:00.000Z" }])
  expect(appAtomRegistry.get(news)).toMatchObject({ fetchedAt: made })
  end()
})

it("of fees that were changed twice on a day, the later ones stay, also if the computer only tells the day", async () => {
  const asOf = "2026-05-13T00:00:00+08:00"
  const fees = { asOf, currency: "CNY", pendingCents: 0, overdueCents: 0, hasAny: true }
  const news = storedRevenue.newsAtom(EnvironmentId.make("office"), REVENUE_KEY)
  const end = appAtomRegistry.mount(news)
  const [first, second] = await Promise.all(
    [100, 200].map((monthPaidCents) => recordOf(JSON.stringify({ ...fees, monthPaidCents }), "revenue"))
  )
  const later = "2026-05-13T15:00:00.000Z"
  // A phone that reads all records again may get an old one after a newer answer.
  await applyAll([[first!], [{ ...second!, updatedAt: later }], [first!]])
  expect(appAtomRegistry.get(news)).toMatchObject({ fetchedAt: later, snapshot: { monthPaidCents: 200 } })
  end()
})

it("a record that is named after one case brings no papers of another", async () => {
  const papers = { generatedAt: updatedAt, projectId: "chen", documents: [], materials: [], truncated: false }
  const records = ["zhang", "chen"].map((suffix) =>
    recordOf(JSON.stringify(papers), "case_materials", suffix)
  )
  expect(await apply(await Promise.all(records))).toEqual(["skipped", "applied"])
})

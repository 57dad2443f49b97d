import { assert, describe, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as TestClock from "effect/testing/TestClock"
import { saveEverything } from "../../platform/device/savedBeforeEnd"
import { unfinishedWrite } from "../../platform/storage/unfinishedWrite"
import { MobileDatabase, MobileDatabaseError } from "../database/MobileDatabase"
import { MobileSecureStorage } from "../MobileSecureStorage"
import { layer, MobilePreferencesStore } from "./MobilePreferencesStore"

const LEGACY = "veskora.preferences"
const FALLBACK = "veskora.preferences.fallback"

/** A device whose database and secure storage can fail and come back. */
const device = (
  options: { readonly row?: [payload: string, updatedAt: number]; readonly secrets?: object } = {}
) => {
  const state = {
    database: true,
    forgets: true,
    secrets: new Map<string, string>(Object.entries(options.secrets ?? {})),
    row: options.row && { payload: options.row[0], updatedAt: options.row[1] }
  }
  const database = <A>(run: () => A) =>
    Effect.suspend(() =>
      state.database
        ? // A database that answers at once would hide what happens meanwhile.
          Effect.andThen(Effect.yieldNow, Effect.sync(run))
        : Effect.fail(new MobileDatabaseError({ operation: "load-preferences", cause: "locked" }))
    )
  const services = Layer.merge(
    Layer.mock(MobileDatabase, {
      clearAllCaches: Effect.void,
      inspectCaches: Effect.succeed([]),
      loadPreferencesJson: database(() => Option.fromUndefinedOr(state.row)),
      savePreferencesJson: (payload, updatedAt) => database(() => void (state.row = { payload, updatedAt }))
    }),
    Layer.succeed(MobileSecureStorage, {
      getItem: (key) => Effect.sync(() => state.secrets.get(key) ?? null),
      setItem: (key, value) => Effect.sync(() => void state.secrets.set(key, value)),
      removeItem: (key) => Effect.sync(() => void (state.forgets && state.secrets.delete(key)))
    })
  )
  /** Each run is a new start of the app on the same device. */
  const run = <A, E>(use: (store: MobilePreferencesStore["Service"]) => Effect.Effect<A, E>) =>
    Effect.flatMap(MobilePreferencesStore, use).pipe(
      Effect.provide(Layer.fresh(Layer.provide(layer, services)))
    )
  return { state, run }
}

const fallback = (record: object, updatedAt: number) =>
  JSON.stringify({ payload: JSON.stringify(record), updatedAt })

describe("loading", () => {
  it.effect.each([
    ["nothing", {}, {}],
    [
      "the row, when both are equally old",
      { row: ['{"baseFontSize":1}', 5], secrets: { [FALLBACK]: fallback({ baseFontSize: 2 }, 5) } },
      { baseFontSize: 1 }
    ],
    [
      "the fallback, when it is newer",
      { row: ['{"baseFontSize":1}', 5], secrets: { [FALLBACK]: fallback({ baseFontSize: 2 }, 6) } },
      { baseFontSize: 2 }
    ],
    [
      "the fallback, when the row is no JSON",
      { row: ["{", 9], secrets: { [FALLBACK]: fallback({ baseFontSize: 2 }, 6) } },
      { baseFontSize: 2 }
    ],
    ["what an older version stored", { secrets: { [LEGACY]: '{"baseFontSize":3}' } }, { baseFontSize: 3 }]
  ] as const)("finds %s, and leaves it in the database alone", ([, stored, expected]) => {
    const { run, state } = device(stored as never)
    return Effect.gen(function* () {
      assert.deepStrictEqual(yield* run((store) => store.load), expected)
      assert.strictEqual(state.secrets.size, 0)
      assert.deepStrictEqual(yield* run((store) => store.load), expected)
    })
  })
})

describe("saving", () => {
  it.effect("keeps two quick changes, with rising times though the clock stands still", () => {
    const { run, state } = device()
    return run((store) =>
      Effect.gen(function* () {
        yield* Effect.all([store.savePatch({ baseFontSize: 15 }), store.savePatch({ themeMode: "dark" })], {
          concurrency: 2
        })
        assert.deepStrictEqual(yield* store.load, { baseFontSize: 15, themeMode: "dark" })
        assert.strictEqual(state.row?.updatedAt, 2)
        yield* store.savePatch({ themeMode: undefined })
        assert.strictEqual(state.row?.payload, '{"baseFontSize":15}')
      })
    )
  })

  it.effect("holds up the end of the app until the last choice is written", () => {
    const { run, state } = device()
    return run((store) =>
      Effect.gen(function* () {
        yield* Effect.forkChild(store.savePatch({ baseFontSize: 20 }), { startImmediately: true })
        yield* Effect.promise(saveEverything)
        assert.strictEqual(state.row?.payload, '{"baseFontSize":20}')
      })
    )
  })

  it.effect("finishes at the next start what a page that was loaded anew has only begun", () => {
    const { run, state } = device({ row: ['{"baseFontSize":15,"codeWordBreak":true}', 5] })
    return Effect.gen(function* () {
      const choices = { baseFontSize: 20, themeMode: "dark", codeWordBreak: undefined }
      // As if the page had gone before it wrote anything: only its note of what it was about to write is left.
      const noted = yield* run((store) =>
        Effect.gen(function* () {
          yield* Effect.forkChild(store.savePatch({ baseFontSize: 18 }), { startImmediately: true })
          yield* Effect.forkChild(store.savePatch(choices), { startImmediately: true })
          return unfinishedWrite.read("preferences")
        })
      )
      state.row = { payload: '{"baseFontSize":15,"codeWordBreak":true}', updatedAt: 5 }
      unfinishedWrite.note("preferences", noted)
      assert.deepStrictEqual(yield* run((store) => store.load), { baseFontSize: 20, themeMode: "dark" })
      assert.strictEqual(unfinishedWrite.read("preferences"), null)
    })
  })

  it.effect("loses nothing while the database is away, and nothing of what it held before", () => {
    const { run, state } = device({ row: ['{"baseFontSize":15,"themeMode":"dark","codeWordBreak":true}', 5] })
    return Effect.gen(function* () {
      yield* TestClock.adjust(100)
      state.database = false
      yield* run((store) => store.savePatch({ baseFontSize: 20 }))
      yield* run((store) => store.savePatch({ codeWordBreak: undefined }))
      assert.deepStrictEqual(yield* run((store) => store.load), { baseFontSize: 20 })
      state.database = true
      assert.deepStrictEqual(yield* run((store) => store.load), { baseFontSize: 20, themeMode: "dark" })
      assert.strictEqual(state.secrets.size, 0)
    })
  })

  it.effect("keeps what was changed last, though the clock went back and nothing can be removed", () => {
    const { run, state } = device({ row: ['{"baseFontSize":15,"themeMode":"dark"}', 100] })
    const change = (baseFontSize: number) => run((store) => store.savePatch({ baseFontSize }))
    return Effect.gen(function* () {
      state.forgets = false
      state.database = false
      yield* change(20)
      state.database = true
      assert.deepStrictEqual(yield* run((store) => store.load), { baseFontSize: 20, themeMode: "dark" })
      yield* change(21)
      assert.deepStrictEqual(yield* run((store) => store.load), { baseFontSize: 21, themeMode: "dark" })
    })
  })

  it.effect("changes nothing when the change throws", () => {
    const { run, state } = device({ row: ["{}", 5] })
    const update = run((store) =>
      store.update(() => {
        throw new Error("bug")
      })
    )
    return Effect.gen(function* () {
      assert.strictEqual((yield* Effect.flip(update))._tag, "MobilePreferencesSaveError")
      assert.strictEqual(state.row?.updatedAt, 5)
    })
  })
})

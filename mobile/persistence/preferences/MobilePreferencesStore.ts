import { isJsonObject } from "@quarnix/shared/jsonFields"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Clock from "effect/Clock"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import * as Semaphore from "effect/Semaphore"
import { saveBeforeEnd } from "../../platform/device/savedBeforeEnd"
import { unfinishedWrite } from "../../platform/storage/unfinishedWrite"
import { MobileDatabase } from "../database/MobileDatabase"
import { MobileSecureStorage } from "../MobileSecureStorage"
import { parseStoredJson, toStoredJson } from "../storedJson"
import type { MobilePreferences, MobilePreferencesPatch } from "./preferences"

class MobilePreferencesLoadError extends Schema.TaggedError<MobilePreferencesLoadError>()(
  "MobilePreferencesLoadError",
  { cause: Schema.Defect() }
) {
  override get message() {
    return "Failed to load mobile preferences."
  }
}

export class MobilePreferencesSaveError extends Schema.TaggedError<MobilePreferencesSaveError>()(
  "MobilePreferencesSaveError",
  { cause: Schema.Defect() }
) {
  override get message() {
    return "Failed to save mobile preferences."
  }
}

/** The one record of the user's preferences. Every change is read, merged and written as one step. */
export class MobilePreferencesStore extends Context.Service<
  MobilePreferencesStore,
  {
    readonly load: Effect.Effect<MobilePreferences, MobilePreferencesLoadError>
    readonly update: (
      change: (current: MobilePreferences) => MobilePreferencesPatch
    ) => Effect.Effect<MobilePreferences, MobilePreferencesSaveError>
    readonly savePatch: (
      patch: MobilePreferencesPatch
    ) => Effect.Effect<MobilePreferences, MobilePreferencesSaveError>
  }
>()("mobile/persistence/MobilePreferencesStore") {}

/** Names the record in the log. Older versions kept it under this key of the secure storage. */
const RECORD_KEY = "veskora.preferences"

/** Holds what could not be written to the database, until it can. */
const FALLBACK_KEY = "veskora.preferences.fallback"

interface Stored {
  readonly text: string
  readonly updatedAt: number
  readonly record: MobilePreferences
}

interface Fallback extends Stored {
  /** True if the record holds only changes, made while the rest could not be read. */
  readonly partial: boolean
}

/** A record that holds only changes marks a removed field with null, which is no value of any field. */
const withRemovals = (patch: MobilePreferencesPatch): MobilePreferences =>
  Object.fromEntries(Object.entries(patch).map(([field, value]) => [field, value ?? null]))

const withoutRemoved = (record: MobilePreferences): MobilePreferences =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== null))

const warning = logWarningOf()

/** Written as pairs, because an object in JSON would leave out the fields that are removed (`undefined`). */
const textOf = (patch: MobilePreferencesPatch): string => JSON.stringify(Object.entries(patch))

const Unfinished = Schema.fromJsonString(Schema.Array(Schema.Array(Schema.Unknown)))

const patchIn = (text: string | null): MobilePreferencesPatch =>
  Object.fromEntries(
    Option.getOrElse(Schema.decodeUnknownOption(Unfinished)(text), () => []).map(([field, value]) => [
      String(field),
      value ?? undefined
    ])
  )

const readRecord = (text: string | null) =>
  Effect.map(parseStoredJson(RECORD_KEY, text), (value) => (isJsonObject(value) ? value : undefined))

export const make = Effect.gen(function* () {
  const database = yield* MobileDatabase
  const storage = yield* MobileSecureStorage
  const permit = yield* Semaphore.make(1)
  // A choice is shown before it is written, so the end of the app waits for the write.
  const end = saveBeforeEnd(() => Effect.runPromise(permit.withPermit(Effect.void)))
  yield* Effect.addFinalizer(() => Effect.sync(end))
  // Rises with every save, even if the clock is set back: it alone tells which of two records is newer.
  let lastUpdatedAt = 0

  const nextUpdatedAt = Effect.map(Clock.currentTimeMillis, (now) => Math.max(now, lastUpdatedAt + 1))
  const seen = (updatedAt: number) => void (lastUpdatedAt = Math.max(lastUpdatedAt, updatedAt))
  const forget = (key: string, complaint: string) => Effect.catch(storage.removeItem(key), warning(complaint))

  const saveFallback = Effect.fnUntraced(function* (payload: string, updatedAt: number, partial: boolean) {
    const envelope = { payload, updatedAt, ...(partial && { partial }) }
    yield* storage.setItem(FALLBACK_KEY, yield* toStoredJson(FALLBACK_KEY, envelope))
  })

  const save = Effect.fn("MobilePreferencesStore.saveJson")(function* (payload: string, updatedAt: number) {
    seen(updatedAt)
    const written = yield* Effect.result(database.savePreferencesJson(payload, updatedAt))
    if (written._tag === "Success") {
      return yield* forget(FALLBACK_KEY, "Could not remove the mobile preferences fallback.")
    }
    yield* warning("Database unavailable; saving preferences to secure storage.")(written.failure)
    yield* saveFallback(payload, updatedAt, false)
  })

  const readFallback = (text: string | null) =>
    Effect.gen(function* () {
      const envelope = yield* parseStoredJson(FALLBACK_KEY, text)
      if (!isJsonObject(envelope)) return undefined
      const { partial, payload, updatedAt } = envelope
      if (typeof payload !== "string" || typeof updatedAt !== "number") return undefined
      const record = yield* readRecord(payload)
      return record && ({ text: payload, updatedAt, record, partial: partial === true } satisfies Fallback)
    })

  const readRow = Effect.gen(function* () {
    const row = yield* database.loadPreferencesJson
    if (Option.isNone(row)) return undefined
    const { payload, updatedAt } = row.value
    const record = yield* readRecord(payload)
    return record && ({ text: payload, updatedAt, record } satisfies Stored)
  })

  const readLegacy = Effect.flatMap(storage.getItem(RECORD_KEY), readRecord)
  const forgetLegacy = forget(RECORD_KEY, "Could not remove migrated mobile preferences.")

  /**
   * The record as far as it can be read. `changes` is there only while the database cannot be read. It holds what was changed
   * since, and nothing else may be written then: the database may hold more.
   */
  const read = Effect.gen(function* () {
    const rowResult = yield* Effect.result(readRow)
    const readable = rowResult._tag === "Success"
    if (!readable) yield* warning("Database unavailable; loading fallback preferences.")(rowResult.failure)
    const row = readable ? rowResult.success : undefined
    const fallbackText = yield* Effect.catch(storage.getItem(FALLBACK_KEY), (error) =>
      row === undefined
        ? Effect.fail(error)
        : Effect.as(warning("Could not inspect the mobile preferences fallback.")(error), null)
    )
    const fallback = yield* readFallback(fallbackText)

    if (row !== undefined) seen(row.updatedAt)
    if (fallback !== undefined) seen(fallback.updatedAt)
    // Changes that were made while the row could not be read are newer than it, whatever their times say.
    const isRowNewest =
      row !== undefined &&
      (fallback === undefined || (!fallback.partial && fallback.updatedAt <= row.updatedAt))
    if (isRowNewest) {
      if (fallbackText !== null)
        yield* forget(FALLBACK_KEY, "Could not remove a stale mobile preferences fallback.")
      return { record: row.record }
    }
    if (fallback !== undefined && !fallback.partial) {
      if (readable) yield* save(fallback.text, fallback.updatedAt)
      return { record: fallback.record }
    }
    const changes = fallback?.record ?? {}
    const base = row?.record ?? (yield* readLegacy)
    const record = withoutRemoved({ ...base, ...changes })
    if (!readable) return { record, changes }
    if (fallback !== undefined || base !== undefined) {
      const text = yield* toStoredJson(RECORD_KEY, record)
      const updatedAt = yield* nextUpdatedAt
      // The fallback holds the whole record from here on: if it cannot be removed, no change is applied twice.
      if (fallback !== undefined) yield* saveFallback(text, updatedAt, false)
      yield* save(text, updatedAt)
      if (row === undefined && base !== undefined) yield* forgetLegacy
    }
    return { record }
  })

  const update = Effect.fn("MobilePreferencesStore.update")(
    function* (change: (current: MobilePreferences) => MobilePreferencesPatch) {
      const { changes, record } = yield* read
      const patch = yield* Effect.try({ try: () => change(record), catch: (thrown) => thrown })
      const next = { ...record, ...patch }
      const updatedAt = yield* nextUpdatedAt
      if (changes === undefined) {
        yield* save(yield* toStoredJson(RECORD_KEY, next), updatedAt)
      } else {
        seen(updatedAt)
        yield* saveFallback(
          yield* toStoredJson(RECORD_KEY, { ...changes, ...withRemovals(patch) }),
          updatedAt,
          true
        )
      }
      return next
    },
    permit.withPermit,
    Effect.mapError((cause) => new MobilePreferencesSaveError({ cause }))
  )

  /** What was chosen and is not stored yet, oldest first. */
  let unfinished: ReadonlyArray<MobilePreferencesPatch> = []
  const note = (patches: ReadonlyArray<MobilePreferencesPatch>) => {
    unfinished = patches
    unfinishedWrite.note("preferences", patches.length === 0 ? null : textOf(Object.assign({}, ...patches)))
  }
  const savePatch = (patch: MobilePreferencesPatch) =>
    Effect.suspend(() => {
      note([...unfinished, patch])
      return Effect.ensuring(
        update(() => patch),
        Effect.sync(() => note(unfinished.filter((each) => each !== patch)))
      )
    })

  // Writes first what the last run of the app did not get to write, so that it does not replace a newer choice.
  const left = patchIn(unfinishedWrite.read("preferences"))
  if (Object.keys(left).length > 0) yield* Effect.ignore(savePatch(left))

  return MobilePreferencesStore.of({
    load: permit.withPermit(read).pipe(
      Effect.map(({ record }) => record),
      Effect.mapError((cause) => new MobilePreferencesLoadError({ cause }))
    ),
    update,
    savePatch
  })
}).pipe(Effect.withSpan("MobilePreferencesStore.make"))

export const layer = Layer.effect(MobilePreferencesStore, make)

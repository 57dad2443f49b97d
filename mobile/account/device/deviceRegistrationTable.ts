import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import * as Semaphore from "effect/Semaphore"
import { make as liveSecureStorage, type MobileSecureStorage } from "../../persistence/MobileSecureStorage"

// Which computers already know this phone, and under which id.

const DEVICE_REGISTRATION_STORAGE_KEY = "veskora.device-registration.v1"

const DeviceRegistrationRecord = Schema.Struct({
  deviceId: Schema.String,
  /** ISO 8601. */
  registeredAt: Schema.String
})
type DeviceRegistrationRecord = typeof DeviceRegistrationRecord.Type

export const DeviceRegistrationTable = Schema.Record(Schema.String, DeviceRegistrationRecord)
export type DeviceRegistrationTable = typeof DeviceRegistrationTable.Type

type Storage = MobileSecureStorage["Service"]

type StoredTable =
  | { readonly _tag: "loaded"; readonly table: DeviceRegistrationTable }
  | { readonly _tag: "missing" | "corrupt" | "unavailable" }

const decodeTable = Schema.decodeUnknownOption(Schema.fromJsonString(DeviceRegistrationTable))

const parseTable = (text: string | null): Effect.Effect<StoredTable> => {
  if (text === null || text.trim() === "") return Effect.succeed({ _tag: "missing" })
  const table = decodeTable(text)
  if (Option.isSome(table)) return Effect.succeed({ _tag: "loaded", table: table.value })
  return Effect.as(Effect.logWarning("Discarding corrupt mobile device registration records."), {
    _tag: "corrupt"
  })
}

const load = (storage: Storage) =>
  Effect.flatMap(storage.getItem(DEVICE_REGISTRATION_STORAGE_KEY), parseTable)

export const readDeviceRegistrationTable = (storage: Storage): Effect.Effect<StoredTable> =>
  Effect.catch(load(storage), (error) =>
    Effect.as(logWarningOf()("Could not load mobile device registration records.")(error), {
      _tag: "unavailable"
    })
  )

const writeTable = (storage: Storage, table: DeviceRegistrationTable) =>
  storage.setItem(DEVICE_REGISTRATION_STORAGE_KEY, JSON.stringify(table))

/** Reading, changing and writing the table is one step: two computers may be changed at once. */
const tableLock = Semaphore.makeUnsafe(1)

const removals = new Map<EnvironmentId, number>()

/**
 * How often the computer's record was removed. A registration reads this before it asks the computer, and gives it to
 * `keepDeviceRegistration`.
 */
export const removalsOf = (environmentId: EnvironmentId): number => removals.get(environmentId) ?? 0

/** Stores a registration, unless the computer was removed or paired anew since `removalsOf` was read. */
export const keepDeviceRegistration = (
  environmentId: EnvironmentId,
  record: DeviceRegistrationRecord,
  removalsBefore: number,
  storage: Storage
) =>
  Effect.gen(function* () {
    if (removalsOf(environmentId) !== removalsBefore) return
    // A table that cannot be read must not be replaced: it also names the other computers.
    const stored = yield* load(storage)
    yield* writeTable(storage, { ...(stored._tag === "loaded" && stored.table), [environmentId]: record })
  }).pipe(tableLock.withPermit)

/** Forgets that the computer knows this phone, so that it is told again when it comes back. Never fails. */
export const removeDeviceRegistration = (
  environmentId: EnvironmentId,
  storage: Storage = liveSecureStorage
): Effect.Effect<void> =>
  Effect.gen(function* () {
    removals.set(environmentId, removalsOf(environmentId) + 1)
    yield* Effect.gen(function* () {
      const stored = yield* readDeviceRegistrationTable(storage)
      if (stored._tag !== "loaded" || !(environmentId in stored.table)) return
      const { [environmentId]: _, ...others } = stored.table
      yield* writeTable(storage, others)
    }).pipe(tableLock.withPermit)
  }).pipe(
    Effect.catch(logWarningOf({ environmentId })("Could not remove the mobile device registration record.")),
    Effect.withSpan("mobile.deviceRegistration.remove")
  )

import { EMPTY_CONNECTION_CATALOG_DOCUMENT } from "@quarnix/client-runtime/platform/connectionCatalog"
import { EnvironmentOwnedDataCleanup } from "@quarnix/client-runtime/platform/persistence"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { computersWithCaseFiles } from "../../persistence/caseFileFolders"
import { make as openConnectionCatalog } from "../../persistence/connections/connectionCatalogStore"
import { keepCopyOnDisk, readCopyOnDisk } from "../../persistence/connections/copyOnDisk"
import { noteRemoved, readRemoved } from "../../persistence/connections/removedComputers"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"
import { MobileSecureStorage } from "../../persistence/MobileSecureStorage"
import type { FilePath } from "../../platform/storage/files/filePath"
import { forgetHandedFiles } from "../../platform/storage/files/offeredFiles"
import { forgetRelayKeyPair } from "../relay/relayKeyPair"
import { forgetHomeTarget } from "./computerPreferences"

// A phone may serve several lawyers in turn. The computers on it belong to one account, and no other sees their cases.

/** Holds the id of the account, or an empty text where the owner is unknown. */
const OWNER_KEY = "veskora.computers.owner"

/** Holds the same id outside of the keystore. */
const COPY: FilePath = "document/computers-owner.txt"

const readOwner = Effect.gen(function* () {
  const stored = yield* (yield* MobileSecureStorage).getItem(OWNER_KEY)
  return { owner: stored ?? (yield* readCopyOnDisk(COPY)), isStored: stored !== null }
})

const handOver = Effect.fnUntraced(function* (userId: string) {
  yield* Effect.tryPromise(forgetHandedFiles)
  yield* Effect.tryPromise(forgetRelayKeyPair)
  forgetHomeTarget()
  yield* (yield* MobileSecureStorage).setItem(OWNER_KEY, userId)
  yield* Effect.promise(() => keepCopyOnDisk(COPY, userId))
})

/**
 * The computers of which something is stored, also those that are missing from the list. A database that cannot be opened counts as
 * empty: nobody else could ever use a phone on which it is broken for good.
 */
const storedComputers = Effect.gen(function* () {
  const rows = yield* Effect.orElseSucceed((yield* MobileDatabase).inspectCaches, () => [])
  const withFiles = yield* Effect.tryPromise(computersWithCaseFiles)
  return [...rows.map(({ environmentId }) => EnvironmentId.make(environmentId)), ...withFiles]
})

/**
 * Whether the computers on this phone are those of the user, who is null while nobody is signed in. Earlier versions
 * recorded no owner: computers that they saved belong to whoever is still signed in.
 */
export const ownsComputers = Effect.fn("mobile.computers.owns")(function* (userId: string | null) {
  const { isStored, owner } = yield* readOwner
  const isOwner = owner === null || owner === userId
  // On a new phone, only the copy names the owner until she has signed in.
  if (isOwner && !isStored) yield* (yield* MobileSecureStorage).setItem(OWNER_KEY, userId ?? "")
  if (userId === null) return false
  if (isOwner) {
    void keepCopyOnDisk(COPY, userId)
    return true
  }
  const { targets } = yield* (yield* openConnectionCatalog()).read
  if (targets.length > 0) return false
  // If something is stored of a computer that nobody has removed, the list was lost. Then the user is asked first. Where the owner is
  // unknown, it may be the user's own.
  if (owner !== "" && !(yield* storedComputers).every(yield* readRemoved)) return false
  yield* handOver(userId)
  return true
})

/** The account that the computers belong to, by the same rule as in `ownsComputers`. Null where it is unknown. */
export const ownerOfComputers = Effect.fn("mobile.computers.owner")(function* (userId: string | null) {
  const { owner } = yield* readOwner
  return owner === null ? userId : owner || null
})

/**
 * Removes what another account left on this phone. The computers themselves go last: until then the next start still
 * finds that something is to be removed.
 */
export const takeOverPhone = Effect.fn("mobile.computers.takeOverPhone")(function* (userId: string) {
  const catalog = yield* openConnectionCatalog()
  const { clear } = yield* EnvironmentOwnedDataCleanup
  const listed = (yield* catalog.read).targets.map(({ environmentId }) => environmentId)
  const all = new Set([...listed, ...(yield* storedComputers)])
  for (const environmentId of all) yield* clear(environmentId)
  yield* (yield* MobileDatabase).clearAllCaches
  yield* noteRemoved(...all)
  yield* catalog.update(() => EMPTY_CONNECTION_CATALOG_DOCUMENT)
  yield* handOver(userId)
})

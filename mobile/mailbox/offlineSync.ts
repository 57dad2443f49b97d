import { isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createRuntimeCommand, executeAtomQuery } from "@quarnix/client-runtime/state/commands"
import type { MobileSyncRecord } from "@quarnix/contracts/account/mailbox"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Option from "effect/Option"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { accountSession, getAccountUserId, subscribeAccountSession } from "../account/accountSession"
import { environmentPresentations, isCatalogReadyAtom } from "../connection/computers/environments"
import { environmentCatalog } from "../connection/environmentCatalog"
import { environmentServerConfigsAtom } from "../connection/environmentServers"
import { runOrThrow } from "../connection/runOrThrow"
import { connectionAtomRuntime } from "../connection/runtime/connectionRuntime"
import { appState } from "../platform/device/appState"
import { files } from "../platform/storage/files/files"
import { offlineCommandOutbox } from "./commands/offlineCommands"
import { isPaired, syncKeysAtom, syncKeyStore } from "./keys/syncKeys"
import type { SyncKeys } from "./keys/syncKeyStore"
import { makeMailboxClient } from "./mailboxClient"
import { applyMobileSyncRecords } from "./records/applyRecords"
import { createRecordPull } from "./records/recordPull"
import { SNAPSHOT_KEY, storedWorkbench } from "./records/syncedRecords"

const CURSOR_FILE = "document/offline-sync/cursor.json"

const INTERVAL_MS = 60_000

const mailbox = makeMailboxClient({ logPrefix: "[offline-sync] " })

const applyCommand = createRuntimeCommand(connectionAtomRuntime, {
  label: "offline-sync:apply-records",
  execute: (some: ReadonlyArray<MobileSyncRecord>) =>
    applyMobileSyncRecords(some, { isPaired, keys: appAtomRegistry.get(syncKeysAtom) ?? [] })
})

const records = createRecordPull({
  accountId: getAccountUserId,
  fetchPage: mailbox.records,
  apply: (some) => runOrThrow(applyCommand, some),
  onSealed: ({ id }) => void syncKeyStore.doubt(id.slice(0, id.indexOf(":"))).catch(() => undefined),
  loadCursor: () => files.readText(CURSOR_FILE),
  saveCursor: (text) => files.write(CURSOR_FILE, text)
})

const connectedComputersAtom = Atom.make((get): ReadonlyArray<EnvironmentId> =>
  [...get(environmentServerConfigsAtom).keys()].filter(
    (environmentId) =>
      get(environmentPresentations.presentationAtom(environmentId))?.connection.phase === "connected"
  )
).pipe(Atom.withLabel("mobile:connected-computers"))

/** Changes when a computer is there again or found to be away. Waiting decisions then go to it, or into its mailbox. */
const outlookAtom = Atom.make((get): string =>
  [...get(environmentServerConfigsAtom).keys()]
    .map((id) => {
      const connection = get(environmentPresentations.presentationAtom(id))?.connection
      return connection && isReachedSoon(connection) ? `${id} ${connection.phase}` : id
    })
    .join()
).pipe(Atom.withLabel("mobile:mailbox-outlook"))

/** Connected computers that also publish records for the time when they are away. */
const publishingComputersAtom = Atom.make((get): ReadonlyArray<EnvironmentId> => {
  const configs = get(environmentServerConfigsAtom)
  return get(connectedComputersAtom).filter(
    (id) => (configs.get(id)?.environment.capabilities.veskoraOfflineSync?.version ?? 0) >= 1
  )
}).pipe(Atom.withLabel("mobile:publishing-computers"))

/** Asks each publishing computer for its key, unless the phone has one that fits. */
const askForKeys = (): void => {
  if (getAccountUserId() === null) return
  for (const environmentId of appAtomRegistry.get(publishingComputersAtom)) {
    void syncKeyStore.ensure(environmentId)
  }
}

/**
 * What was fetched from sleeping computers may be gone: cleared by the user, lost with a damaged file, or stored in a form
 * that this version of the app no longer reads. Their hearings must be there all the same, so all is read again.
 */
const readAgainWhatIsGone = async (): Promise<void> => {
  await syncKeyStore.load()
  for (const { environmentId } of appAtomRegistry.get(syncKeysAtom) ?? []) {
    const stored = storedWorkbench.storedAtom(EnvironmentId.make(environmentId), SNAPSHOT_KEY)
    const found = await executeAtomQuery(appAtomRegistry, stored, { reportFailure: false })
    if (AsyncResult.isSuccess(found) && Option.isNone(found.value)) return records.reset()
  }
}

/** Records of unknown computers are skipped for good, so the phone first has to know which computers it has. */
const pullRecords = async (): Promise<void> => {
  if (appAtomRegistry.get(isCatalogReadyAtom)) await records.pull()
}

/** Sends what waits, and fetches what is new. What fails is tried the next time. */
const requestOfflineSync = (): void => {
  if (getAccountUserId() === null) return
  // The records wait for this, because it tells which commands the computers have carried out. Otherwise such a command would
  // be laid over a record that is newer than the command.
  const sent = offlineCommandOutbox.drain().catch(() => undefined)
  void syncKeyStore
    .load()
    .then(() => sent)
    .then(pullRecords)
    .catch(() => undefined)
    .then(askForKeys)
}

/** After the cache was cleared, all records must be fetched again, or the hearings of a sleeping computer are missing. */
export const fetchAllRecordsAgain = (): Promise<void> => records.reset().then(requestOfflineSync)

/** A text that changes when the keys open other records than before. */
const signatureOf = (keys: SyncKeys): string =>
  keys
    .map(({ did, environmentId, syncKey }) => [did, syncKey, environmentId].join(":"))
    .toSorted()
    .join("|")

const forgetAccount = () => Promise.allSettled([syncKeyStore.clear(), records.reset()])

/** Keeps the phone and its sleeping computers in touch while someone is signed in. Returns a function that ends this. */
export const startOfflineSync = (): (() => void) => {
  let account = getAccountUserId()
  let signature: string | null = null

  const onKeys = (keys: SyncKeys | null) => {
    if (keys === null) return
    const [before, next] = [signature, signatureOf(keys)]
    signature = next
    // A new key may open records that were passed over, so all are read again. The keys that were there at the start
    // have been used for that already.
    if (before !== null && next !== before && next !== "") void fetchAllRecordsAgain()
  }
  const onAccount = async () => {
    const session = accountSession()
    // An expired sign-in keeps the keys, because usually the same lawyer signs in again, and sleeping computers could not be
    // asked for them. Another lawyer has to remove these computers first, which deletes their keys.
    if (session.phase === "signedOut" && session.hasExpired === true) return
    const before = account
    account = getAccountUserId()
    if (before !== null && before !== account) await forgetAccount()
    requestOfflineSync()
  }
  const ends = [
    appAtomRegistry.subscribe(syncKeysAtom, onKeys, { immediate: true }),
    appAtomRegistry.subscribe(isCatalogReadyAtom, requestOfflineSync),
    subscribeAccountSession(onAccount),
    appAtomRegistry.subscribe(publishingComputersAtom, askForKeys, { immediate: true }),
    appAtomRegistry.subscribe(outlookAtom, () => void offlineCommandOutbox.drain().catch(() => undefined), {
      immediate: true
    }),
    appAtomRegistry.subscribe(environmentCatalog.networkStatusValueAtom, (status) => {
      if (status !== "offline") requestOfflineSync()
    }),
    appState.subscribe((state) => {
      if (state === "active") requestOfflineSync()
    })
  ]
  const timer = setInterval(() => {
    if (appState.current() === "active") requestOfflineSync()
  }, INTERVAL_MS)
  if (account !== null) {
    void readAgainWhatIsGone()
      .catch(() => undefined)
      .then(requestOfflineSync)
  }
  return () => {
    clearInterval(timer)
    for (const end of ends) end()
  }
}

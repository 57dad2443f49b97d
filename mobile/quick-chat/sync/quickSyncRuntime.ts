import { logFailure } from "@quarnix/shared/logFailure"
import { makeTurns } from "@quarnix/shared/turns"
import { getAccountUserId, subscribeAccountSession } from "../../account/accountSession"
import {
  isRelayPairingMetadataLoaded,
  subscribeRelayPairingMetadata
} from "../../persistence/connections/relayPairings"
import { appState } from "../../platform/device/appState"
import { initializeQuickChatStore } from "../store/quickChatDatabase"
import {
  listQuickSyncRecipients,
  markQuickSyncRecipient,
  removeQuickSyncRecipient
} from "../store/sync/syncRecipients"
import { registerQuickSyncRequester } from "../turns/syncRequester"
import { listQuickSyncPeers } from "./quickPeers"
import { requestQuickSync } from "./quickSync"

const INTERVAL_MS = 60_000

const warnOf = (what: string) => (error: unknown) => logFailure(`[quick-chat] ${what}`, error)

/** Keeps quick conversations and the paired computers in step, until the returned function is called. */
export const startQuickChatSync = (): (() => void) => {
  const inTurn = makeTurns()
  const keys = new Map<string, string>()
  let isStarted = true

  /** A computer that goes, or comes back with another key, gets everything anew the next time. */
  const followPairings = () => {
    const account = getAccountUserId()
    if (account === null || !isRelayPairingMetadataLoaded()) return
    const isCurrent = () => isStarted && getAccountUserId() === account
    const refresh = async () => {
      const peers = new Map(listQuickSyncPeers().map(({ did, publicKey }) => [did, publicKey]))
      for (const did of await listQuickSyncRecipients()) {
        if (!isCurrent()) return
        const isAnother = keys.has(did) && keys.get(did) !== peers.get(did)
        if (!peers.has(did) || isAnother) await removeQuickSyncRecipient(did)
      }
      for (const [did, publicKey] of peers) {
        if (!isCurrent()) return
        await markQuickSyncRecipient(did)
        keys.set(did, publicKey)
      }
      if (isCurrent()) void requestQuickSync()
    }
    inTurn(refresh).catch(warnOf("paired-computer sync state refresh failed"))
  }

  const ends = [
    subscribeRelayPairingMetadata(followPairings),
    subscribeAccountSession(followPairings),
    registerQuickSyncRequester(() => void requestQuickSync()),
    appState.subscribe((state) => {
      if (state === "active") void requestQuickSync(true)
    })
  ]
  const timer = setInterval(() => void requestQuickSync(), INTERVAL_MS)
  initializeQuickChatStore().catch(warnOf("store could not be opened"))
  followPairings()
  void requestQuickSync(true)
  return () => {
    isStarted = false
    clearInterval(timer)
    for (const end of ends) end()
  }
}

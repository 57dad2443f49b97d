import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { isWaiting } from "@quarnix/shared/isWaiting"
import { makePasses } from "@quarnix/shared/passes"
import * as Atom from "effect/reactivity/Atom"
import { getAccountUserId } from "../../account/accountSession"
import { makeMailboxClient } from "../../mailbox/mailboxClient"
import { isRelayPairingMetadataLoaded } from "../../persistence/connections/relayPairings"
import { appState, type AppStateName } from "../../platform/device/appState"
import { listQuickSyncPeers } from "./quickPeers"
import { receivePackets } from "./receivePackets"
import { checkReceipts, postPending, scheduleOutgoing } from "./sendPackets"
import { attempt, failureReason, PassEnded, type SyncPass } from "./syncPass"

// Keeps quick conversations the same here and on the paired computers, by sealed letters. Each computer writes to the
// phone alone, which tells the others.

const QUICK_SYNC_RECEIPT_INTERVAL_MS = 300_000

export interface QuickSyncState {
  readonly running: boolean
  /** When the mailbox was last reached and everything was done. Null if no computer takes part. */
  readonly lastCompletedAt: string | null
}

export const quickSyncStateAtom = Atom.make<QuickSyncState>({ running: false, lastCompletedAt: null }).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:quick-sync-state")
)

const warn = (line: string) => console.warn(`[quick-chat] ${line}`)

const mailbox = makeMailboxClient({ logPrefix: "[quick-chat] " })

let lastFailure: string | null = null
let lastReceiptCheck = 0

const warnOnce = (code: string): void => {
  if (code !== lastFailure) warn(`快速问答同步暂不可用：${code}`)
  lastFailure = code
}

const noteRecovery = (): void => {
  if (lastFailure !== null) warn("快速问答同步已恢复")
  lastFailure = null
}

/** Runs one pass, and resolves to whether everything was done. */
const runCycle = async (asksForReceipts: boolean): Promise<boolean> => {
  const account = getAccountUserId()
  if (account === null || !isRelayPairingMetadataLoaded()) return false
  let hasFailed = false
  const pass: SyncPass = {
    mailbox,
    now: Date.now,
    fail: (code) => {
      hasFailed = true
      warnOnce(code)
    },
    whileSignedIn: async (waited) => {
      const answer = await waited
      if (getAccountUserId() !== account) throw new PassEnded()
      return answer
    }
  }
  const hasPeers = listQuickSyncPeers().length > 0
  if (hasPeers) {
    // A phone that was away for long has more in its mailbox than it takes at a time.
    while (await attempt(pass, () => receivePackets(pass)));
    // Letters from earlier passes are posted first.
    await attempt(pass, () => postPending(pass))
    await attempt(pass, () => scheduleOutgoing(pass))
  }
  const nextReceiptCheck = lastReceiptCheck + QUICK_SYNC_RECEIPT_INTERVAL_MS
  if (asksForReceipts || !isWaiting(nextReceiptCheck, QUICK_SYNC_RECEIPT_INTERVAL_MS, Date.now())) {
    lastReceiptCheck = Date.now()
    await attempt(pass, () => checkReceipts(pass))
  }
  const isDone = !hasFailed && mailbox.lastFailureCode() === null
  if (isDone) noteRecovery()
  return isDone || !hasPeers
}

let wantsReceipts = false

const setState = (news: Partial<QuickSyncState>) =>
  appAtomRegistry.set(quickSyncStateAtom, { ...appAtomRegistry.get(quickSyncStateAtom), ...news })

const askForPass = makePasses(async (): Promise<boolean> => {
  const asksForReceipts = wantsReceipts
  wantsReceipts = false
  setState({ running: true })
  const isDone = await runCycle(asksForReceipts).catch((error: unknown) => {
    if (!(error instanceof PassEnded)) warnOnce(failureReason(error))
    return false
  })
  const isCompleted = isDone && listQuickSyncPeers().length > 0
  setState({ running: false, ...(isCompleted && { lastCompletedAt: new Date().toISOString() }) })
  return isDone
})

/** "unknown" counts too: the system has not said anything yet, so the app is being opened. */
const FOREGROUND: ReadonlySet<AppStateName> = new Set(["active", "unknown"])

/** Starts a synchronisation, and resolves to whether everything was done. Does nothing while the app is in the background. */
export const requestQuickSync = (asksForReceipts = false): Promise<boolean> => {
  if (!FOREGROUND.has(appState.current())) return Promise.resolve(false)
  wantsReceipts ||= asksForReceipts
  return askForPass()
}

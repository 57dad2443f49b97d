import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { isWaiting } from "@quarnix/shared/isWaiting"
import * as Atom from "effect/reactivity/Atom"
import { getAccountUserId } from "../../account/accountSession"
import { isRelayPairingMetadataLoaded } from "../../persistence/connections/relayPairings"
import { appState, type AppStateName } from "../../platform/device/appState"
import { makeMailboxClient } from "../mailboxClient"
import { listQuickSyncPeers } from "./quickPeers"
import { receivePackets } from "./receivePackets"
import { followUpPackets, postPackets, sendWhatIsLacking } from "./sendPackets"
import { attempt, failureReason, PassEnded, type SyncPass } from "./syncPass"

// Keeps quick conversations the same here and on the paired computers, by sealed letters. Each computer writes to the
// phone alone, which tells the others.

const QUICK_SYNC_RECEIPT_INTERVAL_MS = 300_000

export interface QuickSyncState {
  readonly running: boolean
  /** When the mailbox was last reached and everything done. Never where no computer takes part. */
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

/** One more pass follows the one under way. */
let isAskedAgain = false

const noteFailure = (code: string): void => {
  if (code !== lastFailure) warn(`快速问答同步暂不可用：${code}`)
  lastFailure = code
}

const noteRecovery = (): void => {
  if (lastFailure !== null) warn("快速问答同步已恢复")
  lastFailure = null
}

/** Answers whether all of it was done. */
const runPass = async (asksForReceipts: boolean): Promise<boolean> => {
  const account = getAccountUserId()
  if (account === null || !isRelayPairingMetadataLoaded()) return false
  let hasFailed = false
  const pass: SyncPass = {
    mailbox,
    now: Date.now,
    fail: (code) => {
      hasFailed = true
      noteFailure(code)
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
    if (await attempt(pass, () => receivePackets(pass))) isAskedAgain = true
    // What was due before goes first.
    await attempt(pass, () => postPackets(pass))
    await attempt(pass, () => sendWhatIsLacking(pass))
  }
  const nextReceiptCheck = lastReceiptCheck + QUICK_SYNC_RECEIPT_INTERVAL_MS
  if (asksForReceipts || !isWaiting(nextReceiptCheck, QUICK_SYNC_RECEIPT_INTERVAL_MS, Date.now())) {
    lastReceiptCheck = Date.now()
    await attempt(pass, () => followUpPackets(pass))
  }
  const isDone = !hasFailed && mailbox.lastFailureCode() === null
  if (isDone) noteRecovery()
  return isDone || !hasPeers
}

let passes: Promise<boolean> | undefined
let wantsReceipts = false

const setState = (news: Partial<QuickSyncState>) =>
  appAtomRegistry.set(quickSyncStateAtom, { ...appAtomRegistry.get(quickSyncStateAtom), ...news })

const runPasses = async (): Promise<boolean> => {
  let isDone = false
  do {
    isAskedAgain = false
    const asksForReceipts = wantsReceipts
    wantsReceipts = false
    try {
      isDone = await runPass(asksForReceipts)
    } catch (error) {
      isDone = false
      if (!(error instanceof PassEnded)) noteFailure(failureReason(error))
    }
  } while (isAskedAgain)
  // No `await` may come between the loop and this line: a request in between would join passes that have ended.
  passes = undefined
  const isCompleted = isDone && listQuickSyncPeers().length > 0
  setState({ running: false, ...(isCompleted && { lastCompletedAt: new Date().toISOString() }) })
  return isDone
}

/** Before the system has said anything, the app is being opened. */
const FOREGROUND: ReadonlySet<AppStateName> = new Set(["active", "unknown"])

/**
 * One pass at a time: however many ask while one is under way, one more follows it. Ends once that is over, and
 * answers whether everything was done. In the background there is none.
 */
export const requestQuickSync = (asksForReceipts = false): Promise<boolean> => {
  if (!FOREGROUND.has(appState.current())) return Promise.resolve(false)
  wantsReceipts ||= asksForReceipts
  if (passes !== undefined) {
    isAskedAgain = true
    return passes
  }
  passes = runPasses()
  setState({ running: true })
  return passes
}

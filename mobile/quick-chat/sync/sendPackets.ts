import {
  type MailboxPostReply,
  MAX_ENVELOPES_PER_POST,
  MAX_IDS_PER_REQUEST
} from "@quarnix/contracts/account/mailbox"
import type { QuickPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import { doublingDelay } from "@quarnix/shared/doublingDelay"
import { letScreenDraw } from "../../platform/screen/letScreenDraw"
import type { QuickSyncOutboxEntry } from "../store/sync/outboxRows"
import { listQuickClosures } from "../store/sync/syncClosures"
import {
  abandonQuickSyncOutbox,
  abandonQuickSyncTurn,
  listDueQuickSyncOutbox,
  listPostedQuickSyncOutbox,
  putQuickSyncOutbox,
  settleQuickSyncOutbox,
  updateQuickSyncOutbox
} from "../store/sync/syncOutbox"
import { listQuickSyncCandidates, type QuickSyncCandidate } from "../store/sync/syncPending"
import { closurePacket } from "./closurePacket"
import { splitQuickSyncPackets, TurnTooLargeError } from "./packetSize"
import { listQuickSyncPeers, type QuickSyncPeer } from "./quickPeers"
import { type PhoneIdentity, phoneIdentity, sealPacket, sealPayload } from "./sealPacket"
import { attempt, type SyncPass } from "./syncPass"

/** A computer that is new lacks everything, which is more than fits into memory. */
const CONVERSATIONS_AT_A_TIME = 20

const QUICK_SYNC_RETRY_DELAY_MS = 60_000
const QUICK_SYNC_MAX_RETRY_DELAY_MS = 1_800_000

/** A letter that the mailbox still does not know after this time is posted again. */
const QUICK_SYNC_RESEND_AFTER_MS = 600_000

export const mailboxFullRetryDelay = doublingDelay(QUICK_SYNC_RETRY_DELAY_MS, QUICK_SYNC_MAX_RETRY_DELAY_MS)

const NEVER: ReadonlySet<string> = new Set(["invalid", "too_large"])
const FULL: ReadonlySet<string | null> = new Set(["mailbox_full", "account_full"])
const BUSY: ReadonlySet<string | null> = new Set(["http_429", "metering_concurrency_limit", "account_full"])
/** The mailbox's errors for a request whose letters are too large together. */
const TOO_MUCH: ReadonlySet<string | null> = new Set(["http_413", "payload_too_large"])

/** How many letters are posted at once. Halved each time the mailbox refuses a request for its size. */
let mostAtOnce = MAX_ENVELOPES_PER_POST

const sealAll = async (
  { whileSignedIn }: SyncPass,
  phone: PhoneIdentity,
  peer: QuickSyncPeer,
  packets: ReadonlyArray<QuickPacket>
): Promise<ReadonlyArray<QuickSyncOutboxEntry>> => {
  const entries: Array<QuickSyncOutboxEntry> = []
  for (const packet of packets) {
    await whileSignedIn(letScreenDraw())
    entries.push(await whileSignedIn(sealPacket(phone, peer, packet)))
  }
  return entries
}

const sealConversation = async (
  pass: SyncPass,
  phone: PhoneIdentity,
  peer: QuickSyncPeer,
  { meta, turns }: QuickSyncCandidate
) => {
  const header = { v: 1, kind: "quick.sync", from: phone.from, conversation: meta } as const
  try {
    return await sealAll(pass, phone, peer, splitQuickSyncPackets(header, turns))
  } catch (error) {
    // The turn fits into no letter. It is given up, so that the next pass sends the rest of the conversation without
    // it.
    if (error instanceof TurnTooLargeError) {
      await pass.whileSignedIn(abandonQuickSyncTurn(meta.id, peer.did, error.turnId))
    }
    throw error
  }
}

/** Tells a computer which conversations were deleted, or went into a case elsewhere. Answers as `postPending` does. */
const sendClosures = async (pass: SyncPass, phone: PhoneIdentity, did: string): Promise<boolean> => {
  for (;;) {
    const peers = listQuickSyncPeers()
    const peer = peers.find((each) => each.did === did)
    if (!peer?.convSyncV2) return true
    const closures = await pass.whileSignedIn(listQuickClosures(did, CONVERSATIONS_AT_A_TIME))
    if (closures.length === 0) return true
    const packets = closures.map((closure) => closurePacket(phone.from, closure, peers))
    await pass.whileSignedIn(putQuickSyncOutbox(await sealAll(pass, phone, peer, packets)))
    if (!(await postPending(pass))) return false
  }
}

/** Seals for one computer what it lacks, and posts it portion by portion. */
const sendLacking = async (pass: SyncPass, phone: PhoneIdentity, did: string): Promise<void> => {
  const seen = new Set<string>()
  let failed = 0
  if (!(await sendClosures(pass, phone, did))) return
  for (;;) {
    const peer = listQuickSyncPeers().find((each) => each.did === did)
    if (peer === undefined) return
    const { convSyncV2 } = peer
    // What could not be sealed is listed again, before the rest.
    const most = CONVERSATIONS_AT_A_TIME + failed
    const listed = await pass.whileSignedIn(listQuickSyncCandidates(did, { convSyncV2, most }))
    const lacking = listed.filter(({ meta }) => !seen.has(meta.id))
    if (lacking.length === 0) return
    const entries: Array<QuickSyncOutboxEntry> = []
    for (const candidate of lacking) {
      seen.add(candidate.meta.id)
      const codeOf = (reason: string) => `conversation_${reason}`
      const sealed = await attempt(pass, () => sealConversation(pass, phone, peer, candidate), codeOf)
      if (sealed === null) failed += 1
      else entries.push(...sealed)
    }
    await pass.whileSignedIn(putQuickSyncOutbox(entries))
    if (!(await postPending(pass))) return
  }
}

export const scheduleOutgoing = async (pass: SyncPass): Promise<void> => {
  const phone = await pass.whileSignedIn(phoneIdentity())
  for (const { did } of listQuickSyncPeers()) {
    await attempt(
      pass,
      () => sendLacking(pass, phone, did),
      (reason) => `candidates_${reason}`
    )
  }
}

/** Notes what the mailbox has taken, and when the rest is tried again. */
const noteOutcomes = async (
  { fail, mailbox, now, whileSignedIn }: SyncPass,
  posted: ReadonlyArray<QuickSyncOutboxEntry>,
  reply: MailboxPostReply | null
): Promise<void> => {
  const news = new Map<string, Partial<QuickSyncOutboxEntry>>()
  for (const { envelopeId, retryCount = 0 } of posted) {
    if (reply?.accepted.includes(envelopeId)) {
      news.set(envelopeId, { accepted: true, nextAttemptAt: "" })
      continue
    }
    const reason = reply?.rejected.find(({ id }) => id === envelopeId)?.reason ?? null
    if (reason !== null && NEVER.has(reason)) {
      fail(`rejected_${reason}`)
      await whileSignedIn(abandonQuickSyncOutbox(envelopeId, reason))
      continue
    }
    const isFull = reply === null ? BUSY.has(mailbox.lastFailureCode()) : FULL.has(reason)
    const retries = isFull ? retryCount + 1 : retryCount
    const delay = isFull ? mailboxFullRetryDelay(retries) : QUICK_SYNC_RETRY_DELAY_MS
    news.set(envelopeId, { retryCount: retries, nextAttemptAt: new Date(now() + delay).toISOString() })
  }
  await whileSignedIn(updateQuickSyncOutbox(news))
}

/** Seals an entry into a new envelope, for the key that the computer has today. */
const sealAgain = async (entry: QuickSyncOutboxEntry): Promise<void> => {
  const peer = listQuickSyncPeers().find(({ did }) => did === entry.recipient)
  if (peer === undefined) return
  const sealed = await sealPayload(await phoneIdentity(), peer, entry.payload)
  await updateQuickSyncOutbox(new Map([[entry.envelopeId, sealed]]))
}

/** Posts what is due. Answers whether the mailbox took it all: while it does not, there is no use in sealing more. */
export const postPending = async (pass: SyncPass): Promise<boolean> => {
  const { mailbox, now, whileSignedIn } = pass
  let tookAll = true
  for (;;) {
    const keys = new Map(listQuickSyncPeers().map(({ did, publicKey }) => [did, publicKey]))
    const [dueBy, latest] = [0, QUICK_SYNC_MAX_RETRY_DELAY_MS].map((ms) => new Date(now() + ms).toISOString())
    const due = await whileSignedIn(listDueQuickSyncOutbox(dueBy!, latest!, [...keys.keys()], mostAtOnce))
    if (due.length === 0) return tookAll
    const unreadable = due.filter(
      ({ recipient, recipientPublicKey }) => keys.get(recipient) !== recipientPublicKey
    )
    for (const entry of unreadable) await whileSignedIn(sealAgain(entry))
    if (unreadable.length > 0) continue
    const reply = await attempt(pass, () =>
      whileSignedIn(
        mailbox.post(due.map(({ body, envelopeId, recipient }) => ({ id: envelopeId, to: recipient, body })))
      )
    )
    if (reply === null && due.length > 1 && TOO_MUCH.has(mailbox.lastFailureCode())) {
      mostAtOnce = Math.ceil(due.length / 2)
      continue
    }
    await noteOutcomes(pass, due, reply)
    if (reply === null) return false
    if (reply.accepted.length < due.length) tookAll = false
  }
}

/** Asks which letters have arrived, and sends those again that were lost. */
export const checkReceipts = async (pass: SyncPass): Promise<void> => {
  const { mailbox, now, whileSignedIn } = pass
  let after = ""
  for (;;) {
    const posted = await whileSignedIn(listPostedQuickSyncOutbox(after, MAX_IDS_PER_REQUEST))
    if (posted.length === 0) return
    after = posted.at(-1)!.envelopeId
    const receipts = await whileSignedIn(mailbox.receipts(posted.map(({ envelopeId }) => envelopeId)))
    if (receipts === null) return
    const statusOf = new Map(receipts.map(({ id, status }) => [id, status]))
    const delivered: Array<string> = []
    for (const entry of posted) {
      const { envelopeId, sentAt } = entry
      const status = statusOf.get(envelopeId) ?? "unknown"
      // Also true if the letter seems to be from the future, because the clock was ahead when it was sent.
      const isLost = status === "unknown" && Math.abs(now() - Date.parse(sentAt)) > QUICK_SYNC_RESEND_AFTER_MS
      if (status === "delivered") {
        delivered.push(envelopeId)
      } else if (status === "expired" || isLost) {
        await whileSignedIn(sealAgain(entry))
      }
    }
    await whileSignedIn(settleQuickSyncOutbox(delivered))
  }
}

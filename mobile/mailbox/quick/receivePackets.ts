import type { QuickPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { openQuickEnvelope, quickEnvelopeSenderPublicKey } from "@quarnix/shared/crypto/quickEnvelope"
import { cipher } from "../../platform/device/cipher"
import { hasRunningQuickTurn } from "../../quick-chat/store/runningConversations"
import {
  applyQuickTransfer,
  applyRemoteQuickDelete,
  getQuickConversationTransfer,
  isQuickConversationTombstoned,
  upsertRemoteTurns
} from "../../quick-chat/store/sync/remoteChanges"
import { markQuickSyncDelivered } from "../../quick-chat/store/sync/syncRecipients"
import type { FetchedEnvelope } from "../mailboxClient"
import { listQuickSyncPeers, type QuickSyncPeer } from "./quickPeers"
import { readQuickPacket } from "./readPacket"
import { type PhoneIdentity, phoneIdentity } from "./sealPacket"
import { attempt, failureReason, letScreenDraw, PassEnded, type SyncPass } from "./syncPass"

const AT_A_TIME = 50

/** What the store has found invalid so often it will never take. */
const MOST_REFUSALS = 3

/** Who sealed it. The key says that, not what the letter says of itself. */
const senderOf = (body: string): QuickSyncPeer | undefined => {
  const key = bytesToBase64Url(quickEnvelopeSenderPublicKey(body))
  return listQuickSyncPeers().find(({ publicKey }) => bytesToBase64Url(base64UrlToBytes(publicKey)) === key)
}

type Letter =
  | { readonly packet: QuickPacket; readonly sender: QuickSyncPeer }
  /** It can only be thrown away; null where that is nobody's fault. */
  | { readonly failure: string | null }

const openLetter = async (
  { body, id, invalidReason }: FetchedEnvelope,
  { from, keys }: PhoneIdentity
): Promise<Letter> => {
  if (invalidReason !== undefined) return { failure: invalidReason }
  try {
    const sender = senderOf(body)
    if (sender === undefined) return { failure: "unknown_sender" }
    const address = { envelopeId: id, to: from.mailboxId }
    const { plaintext } = await openQuickEnvelope({ ...address, body, cipher, recipient: keys })
    const packet = readQuickPacket(plaintext)
    if (packet === "unknown") return { failure: null }
    if (packet === "invalid" || packet.from.role !== "desktop") return { failure: "invalid_payload" }
    return { packet, sender }
  } catch {
    return { failure: "invalid_envelope" }
  }
}

/** "left": an answer is being written, and the letter stays in the mailbox until it is. */
const apply = async (
  packet: QuickPacket,
  sender: QuickSyncPeer,
  { still }: SyncPass
): Promise<"left" | "taken"> => {
  const { id } = packet.conversation
  if (await still(isQuickConversationTombstoned(id))) return "taken"
  if (hasRunningQuickTurn(id)) return "left"
  switch (packet.kind) {
    case "quick.delete": {
      const outcome = await still(applyRemoteQuickDelete(id, packet.deletedAt, sender.did))
      return outcome === "running" ? "left" : "taken"
    }
    case "quick.transfer": {
      const { owner, project, transferredAt } = packet
      const transfer = {
        projectId: project.id,
        projectTitle: project.title,
        ownerMailboxId: owner.mailboxId,
        transferredAt
      }
      const outcome = await still(applyQuickTransfer(id, transfer, { from: sender.did }))
      return outcome === "running" ? "left" : "taken"
    }
    case "quick.sync": {
      const transfer = await still(getQuickConversationTransfer(id))
      // In a case, it goes on at that case's computer alone.
      if (transfer !== null && transfer.ownerMailboxId !== sender.did) return "taken"
      const { conversation, turns } = packet
      await still(upsertRemoteTurns(conversation, turns))
      const turnIds = turns.map((turn) => turn.id)
      await still(markQuickSyncDelivered(id, sender.did, turnIds, conversation.titleUpdatedAt))
      return "taken"
    }
  }
}

/**
 * Takes what computers have sent. What was dealt with leaves the mailbox in one step, at the end. Answers whether there may
 * be more.
 */
export const makeReceiver = (warn: (line: string) => void) => {
  const refusalsOf = new Map<string, number>()

  /** Whether the letter can go. */
  const take = async (envelope: FetchedEnvelope, phone: PhoneIdentity, pass: SyncPass): Promise<boolean> => {
    const { id } = envelope
    const letter = await pass.still(openLetter(envelope, phone))
    if ("failure" in letter) {
      if (letter.failure !== null) pass.fail(letter.failure)
      return id !== ""
    }
    try {
      return (await apply(letter.packet, letter.sender, pass)) === "taken"
    } catch (error) {
      if (error instanceof PassEnded) throw error
      const reason = failureReason(error)
      pass.fail(`merge_${reason}`)
      // A full disk is no fault of the letter. Thrown away, what it says would be lost.
      if (reason !== "invalid_envelope") return false
      const count = (refusalsOf.get(id) ?? 0) + 1
      refusalsOf.set(id, count)
      if (count >= MOST_REFUSALS) warn(`快速问答信封重试 ${MOST_REFUSALS} 次后丢弃：${reason}`)
      return count >= MOST_REFUSALS
    }
  }

  return async (pass: SyncPass): Promise<boolean> => {
    const envelopes = await pass.still(pass.mailbox.fetch(AT_A_TIME))
    if (envelopes === null || envelopes.length === 0) return false
    const phone = await pass.still(phoneIdentity())
    const done: Array<string> = []
    const byAge = envelopes.toSorted((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))
    for (const envelope of byAge) {
      if (await take(envelope, phone, pass)) done.push(envelope.id)
      await pass.still(letScreenDraw())
    }
    if (done.length === 0) return false
    const deleted = await attempt(pass, () => pass.still(pass.mailbox.ack(done)))
    if (deleted === null) return false
    for (const id of done) refusalsOf.delete(id)
    return envelopes.length === AT_A_TIME
  }
}

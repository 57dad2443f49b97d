import type { QuickPacket } from "@quarnix/contracts/ai/quickSyncPackets"
import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { openQuickEnvelope, quickEnvelopeSenderPublicKey } from "@quarnix/shared/crypto/quickEnvelope"
import type { FetchedEnvelope } from "../../mailbox/mailboxClient"
import { cipher } from "../../platform/device/cipher"
import { letScreenDraw } from "../../platform/screen/letScreenDraw"
import { isQuickDraftLeftBehind, rescueQuickDraft, rescueQuickQuestions } from "../conversation/rescueDraft"
import { hasRunningQuickTurn } from "../store/runningConversations"
import {
  applyRemoteChanges,
  hasRoomForChanges,
  quickTransfer,
  type RemoteChange,
  remoteDeletion,
  remoteTurns
} from "../store/sync/remoteChanges"
import { listUnsentQuestions } from "../store/sync/syncPending"
import { listQuickSyncPeers, type QuickSyncPeer } from "./quickPeers"
import { parseQuickPacket } from "./readPacket"
import { type PhoneIdentity, phoneIdentity } from "./sealPacket"
import { attempt, type SyncPass } from "./syncPass"

const AT_A_TIME = 50

/** The computer that sealed a letter, identified by its key. The name in the letter could be forged. */
const senderOf = (body: string): QuickSyncPeer | undefined => {
  const key = bytesToBase64Url(quickEnvelopeSenderPublicKey(body))
  return listQuickSyncPeers().find(({ publicKey }) => bytesToBase64Url(base64UrlToBytes(publicKey)) === key)
}

type Letter =
  | { readonly packet: QuickPacket; readonly sender: QuickSyncPeer }
  /** The letter can't be used and is deleted. `failure` is null if that is no error. */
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
    const packet = parseQuickPacket(plaintext)
    if (packet === "unknown") return { failure: null }
    if (packet === "invalid" || packet.from.role !== "desktop") return { failure: "invalid_payload" }
    return { packet, sender }
  } catch {
    return { failure: "invalid_envelope" }
  }
}

const changeOf = (packet: QuickPacket, { did }: QuickSyncPeer): RemoteChange => {
  const { id } = packet.conversation
  switch (packet.kind) {
    case "quick.delete":
      return remoteDeletion(did, id, packet.deletedAt)
    case "quick.transfer": {
      const { owner, project, transferredAt } = packet
      const place = { projectId: project.id, projectTitle: project.title, ownerMailboxId: owner.mailboxId }
      return quickTransfer(id, { ...place, transferredAt }, { from: did })
    }
    case "quick.sync":
      return remoteTurns(did, packet.conversation, packet.turns)
  }
}

interface OpenedLetter {
  readonly id: string
  readonly change: RemoteChange
  /** The id of the conversation that this letter deletes or moves into a case. Null for any other letter. */
  readonly closes: string | null
  /** The mailbox id of the computer that deletes the conversation. Null for any other letter. */
  readonly deletedBy: string | null
}

/** Saves questions that a computer deletes without having heard of them. Answers which conversations had any. */
const rescueUnheard = async (letters: ReadonlyArray<OpenedLetter>): Promise<ReadonlySet<string>> => {
  const rescued = new Set<string>()
  for (const { closes, deletedBy } of letters) {
    if (closes === null || deletedBy === null) continue
    const questions = await listUnsentQuestions(deletedBy, closes)
    if (questions.length > 0) rescued.add(closes)
    await rescueQuickQuestions(questions)
  }
  return rescued
}

/** How often the store may refuse a letter for the same reason before it is thrown away. */
const MOST_REFUSALS = 3
const refusals = new Map<string, { readonly reason: string; readonly count: number }>()

/**
 * A letter that is always refused would come again each minute, and fifty of them would leave no room for any other.
 * While the disk is full, every letter is refused, so none is given up.
 */
const isHopeless = async ({ whileSignedIn }: SyncPass, id: string, reason: string): Promise<boolean> => {
  if (!(await whileSignedIn(hasRoomForChanges()))) return false
  const before = refusals.get(id)
  const count = before?.reason === reason ? before.count + 1 : 1
  refusals.set(id, { reason, count })
  if (count < MOST_REFUSALS) return false
  console.warn(`[quick-chat] 快速问答信封重试 ${MOST_REFUSALS} 次后丢弃：${reason}`)
  return true
}

/** Applies letters, and returns the ids of those that are done. The others stay in the mailbox and are fetched again. */
const apply = async (pass: SyncPass, opened: ReadonlyArray<OpenedLetter>): Promise<ReadonlyArray<string>> => {
  // What ends a conversation waits for an answer that is being written there, also if that comes in the next moment, and for
  // a half-written question that has yet to follow the conversation into its case.
  const mustWait = (id: string) => hasRunningQuickTurn(id) || isQuickDraftLeftBehind(id)
  const letters = opened.filter(({ closes }) => closes === null || !mustWait(closes))
  if (letters.length === 0) return []
  const rescued = await pass.whileSignedIn(rescueUnheard(letters))
  const applying = () => pass.whileSignedIn(applyRemoteChanges(letters.map(({ change }) => change)))
  let refusal = ""
  const outcomes = await attempt(pass, applying, (reason) => {
    refusal = reason
    return `merge_${reason}`
  })
  if (outcomes !== null) {
    const dealtWith = letters.filter((_, index) => outcomes[index] !== "running")
    // The drafts are saved before the letters are deleted from the mailbox: if the app ends now, the letters come again.
    for (const { closes, deletedBy } of dealtWith) {
      if (closes === null) continue
      await rescueQuickDraft(closes, deletedBy === null ? "归案" : "删除", rescued.has(closes))
    }
    return dealtWith.map(({ id }) => id)
  }
  const [first, ...others] = letters
  if (first !== undefined && others.length === 0) {
    return (await isHopeless(pass, first.id, refusal)) ? [first.id] : []
  }
  // Applied one by one, so that a letter that the store refuses does not block the others.
  const alone: Array<string> = []
  for (const letter of letters) alone.push(...(await apply(pass, [letter])))
  return alone
}

/**
 * Fetches and applies letters from computers. Those that are done are deleted from the mailbox together, at the end. Resolves to
 * whether there may be more.
 */
export const receivePackets = async (pass: SyncPass): Promise<boolean> => {
  const { fail, mailbox, whileSignedIn } = pass
  const envelopes = await whileSignedIn(mailbox.fetch(AT_A_TIME))
  if (envelopes === null || envelopes.length === 0) return false
  const phone = await whileSignedIn(phoneIdentity())
  const done: Array<string> = []
  const letters: Array<OpenedLetter> = []
  const byAge = envelopes.toSorted((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))
  for (const envelope of byAge) {
    const { id } = envelope
    const letter = await whileSignedIn(openLetter(envelope, phone))
    if ("packet" in letter) {
      const { packet, sender } = letter
      const closes = packet.kind === "quick.sync" ? null : packet.conversation.id
      const deletedBy = packet.kind === "quick.delete" ? sender.did : null
      letters.push({ id, change: changeOf(packet, sender), closes, deletedBy })
    } else if (id !== "") done.push(id)
    if ("failure" in letter && letter.failure !== null) fail(letter.failure)
    await whileSignedIn(letScreenDraw())
  }
  done.push(...(await apply(pass, letters)))
  if (done.length === 0) return false
  const deleted = await attempt(pass, () => whileSignedIn(mailbox.ack(done)))
  return deleted !== null && envelopes.length === AT_A_TIME
}

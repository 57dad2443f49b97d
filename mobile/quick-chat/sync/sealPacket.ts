import type { QuickPacket, QuickSyncSender } from "@quarnix/contracts/ai/quickSyncPackets"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import { KEY_BYTES } from "@quarnix/shared/crypto/cipher"
import { type EnvelopeKeyPair, sealQuickEnvelope } from "@quarnix/shared/crypto/quickEnvelope"
import { getDeviceId } from "../../account/device/deviceId"
import { loadOrCreateRelayKeyPair } from "../../connection/relay/relayKeyPair"
import { uuidv4 } from "../../persistence/identifiers"
import { cipher } from "../../platform/device/cipher"
import { device } from "../../platform/device/device"
import { randomBytes } from "../../platform/device/random"
import type { QuickSyncOutboxEntry } from "../store/sync/outboxRows"
import type { QuickSyncPeer } from "./quickPeers"

/** This phone, as the computers know it. */
export interface PhoneIdentity {
  readonly keys: EnvelopeKeyPair
  readonly from: QuickSyncSender
}

export const phoneIdentity = async (): Promise<PhoneIdentity> => {
  const [keys, mailboxId] = await Promise.all([loadOrCreateRelayKeyPair(), getDeviceId()])
  return { keys, from: { role: "phone", mailboxId, label: device().modelName?.trim() || "手机" } }
}

type Sealed = Pick<
  QuickSyncOutboxEntry,
  "accepted" | "body" | "envelopeId" | "nextAttemptAt" | "recipientPublicKey" | "retryCount" | "sentAt"
>

/** Seals a text into a new envelope, to be posted at once. */
export const sealPayload = async (
  { keys }: PhoneIdentity,
  { did, publicKey }: Pick<QuickSyncPeer, "did" | "publicKey">,
  payload: string
): Promise<Sealed> => {
  const envelopeId = uuidv4().toLowerCase()
  const body = await sealQuickEnvelope({
    sender: keys,
    recipientPublicKey: base64UrlToBytes(publicKey, KEY_BYTES),
    envelopeId,
    to: did,
    plaintext: payload,
    cipher,
    randomBytes
  })
  const sentAt = new Date().toISOString()
  return {
    envelopeId,
    body,
    recipientPublicKey: publicKey,
    sentAt,
    accepted: false,
    retryCount: 0,
    nextAttemptAt: sentAt
  }
}

export const sealPacket = async (
  phone: PhoneIdentity,
  peer: QuickSyncPeer,
  packet: QuickPacket
): Promise<QuickSyncOutboxEntry> => {
  const payload = JSON.stringify(packet)
  const carriesTurns = packet.kind === "quick.sync"
  return {
    ...(await sealPayload(phone, peer, payload)),
    conversationId: packet.conversation.id,
    recipient: peer.did,
    turnIds: carriesTurns ? packet.turns.map(({ id }) => id) : [],
    titleUpdatedAt: carriesTurns ? packet.conversation.titleUpdatedAt : "",
    payload
  }
}

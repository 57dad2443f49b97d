import { MAX_ENVELOPE_BYTES } from "@quarnix/contracts/account/mailbox"
import { InvalidEnvelopeError } from "@quarnix/shared/crypto/envelopeRules"
import * as Effect from "effect/Effect"
import { getDeviceToken } from "../../account/accountSession"
import { getDeviceId } from "../../account/device/deviceId"
import { loadOrCreateRelayKeyPair } from "../../connection/relay/relayKeyPair"
import { loadRelayPairings } from "../../persistence/connections/relayPairings"
import { cipher } from "../../platform/device/cipher"
import { randomBytes } from "../../platform/device/random"
import { makeMailboxClient } from "../mailboxClient"
import type { Delivery } from "./commandOutbox"
import { resolveOfflineCommandPeer } from "./commandPeer"
import { isOldTick } from "./datesBefore"
import type { QueuedOfflineCommand, Receipt } from "./queuedCommand"

const offlineCommandMailboxId = (did: string): string => `cmd:${did}`

const mailbox = makeMailboxClient({ logPrefix: "[offline-cmd] " })

const NEVER: ReadonlySet<string> = new Set(["invalid", "too_large"])

/** Seals the command for the computer as it is known today, and posts it. An old tick stays until the lawyer was asked. */
export const postOfflineCommand = async (command: QueuedOfflineCommand): Promise<Delivery> => {
  await Effect.runPromise(loadRelayPairings)
  const peer = resolveOfflineCommandPeer(command.environmentId)
  const token = getDeviceToken()
  if (peer === null || token === null) return "unknown"
  if (isOldTick(command, Date.now())) return "old"
  const { createdAt, envelopeId, id, op, payload } = command
  const to = offlineCommandMailboxId(peer.did)
  const [mailboxId, sender] = await Promise.all([getDeviceId(), loadOrCreateRelayKeyPair()])
  const plaintext = JSON.stringify({
    v: 1,
    kind: "cmd.v1",
    commandId: id,
    sentAt: createdAt,
    from: { role: "phone", mailboxId },
    op,
    payload
  })
  // Sealing makes the text even larger.
  if (new TextEncoder().encode(plaintext).length > MAX_ENVELOPE_BYTES) return "refused"
  try {
    const { sealQuickEnvelope } = await import("@quarnix/shared/crypto/quickEnvelope")
    const body = await sealQuickEnvelope({
      sender,
      recipientPublicKey: peer.publicKey,
      envelopeId,
      to,
      plaintext,
      cipher,
      randomBytes
    })
    // Another may have signed in while this was sealed.
    if (getDeviceToken() !== token) return "unknown"
    const reply = await mailbox.post([{ id: envelopeId, to, body }])
    if (reply === null) return "away"
    if (reply.accepted.includes(envelopeId)) return "posted"
    const reason = reply.rejected.find((each) => each.id === envelopeId)?.reason ?? ""
    return NEVER.has(reason) ? "refused" : "later"
  } catch (error) {
    // Nothing that this phone could change makes such an envelope fit.
    return error instanceof InvalidEnvelopeError ? "refused" : "later"
  }
}

/** The mailbox's answers about these envelopes. Empty if it can't be reached. */
export const offlineCommandReceipts = async (
  envelopeIds: ReadonlyArray<string>
): Promise<ReadonlyMap<string, Receipt>> =>
  new Map((await mailbox.receipts(envelopeIds))?.map(({ id, status }) => [id, status]))

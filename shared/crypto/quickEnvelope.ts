import { hkdf } from "@noble/hashes/hkdf.js"
import { sha256 } from "@noble/hashes/sha2.js"
import { base64UrlToBytes, bytesToBase64Url } from "./base64Url.ts"
import { type Cipher, KEY_BYTES, NONCE_BYTES, TAG_BYTES } from "./cipher.ts"
import {
  InvalidEnvelopeError,
  isEnvelopeId,
  isMailboxAddress,
  MAX_ENVELOPE_CHARACTERS
} from "./envelopeRules.ts"
import { labelled } from "./labelled.ts"
import { deriveRelaySharedSecret, relayKeyPair } from "./relayKeys.ts"

// A text for one device, which the mailbox between can neither read nor change. Both ends speak this to the last byte:
// version, a key made for this envelope, the sender's own key, nonce, ciphertext and tag.

const KEY_LABEL = new TextEncoder().encode("veskora-quick-envelope-v1")

const VERSION = 1
const HEADER_BYTES = 1 + KEY_BYTES + KEY_BYTES + NONCE_BYTES

const refuseUnless = (isFine: boolean, message: string): void => {
  if (!isFine) throw new InvalidEnvelopeError(message)
}

interface EnvelopeAddress {
  readonly envelopeId: string
  /** The mailbox that it lies in. */
  readonly to: string
}

const boundTo = ({ envelopeId, to }: EnvelopeAddress): Uint8Array => {
  refuseUnless(isEnvelopeId(envelopeId), "Envelope id must be a lowercase UUID v4")
  refuseUnless(isMailboxAddress(to), "Mailbox address is invalid")
  return labelled(envelopeId, to)
}

const joined = (...parts: ReadonlyArray<Uint8Array>): Uint8Array<ArrayBuffer> => {
  const bytes = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const part of parts) {
    bytes.set(part, at)
    at += part.length
  }
  return bytes
}

/**
 * The secrets between this device's own key and those of others, by both public keys. They are kept because each takes a
 * phone some milliseconds, and envelopes often come one after another.
 */
const lastingSecrets = new Map<string, Uint8Array>()
/** More than anybody has computers. There is a limit because strangers can send envelopes too. */
const MOST_LASTING_SECRETS = 64

const lastingSecret = (
  privateKey: Uint8Array,
  ownPublicKey: Uint8Array,
  publicKey: Uint8Array
): Uint8Array => {
  const key = `${bytesToBase64Url(ownPublicKey)}.${bytesToBase64Url(publicKey)}`
  const known = lastingSecrets.get(key)
  if (known !== undefined) return known
  const secret = deriveRelaySharedSecret(privateKey, publicKey)
  if (lastingSecrets.size >= MOST_LASTING_SECRETS) lastingSecrets.clear()
  lastingSecrets.set(key, secret)
  return secret
}

/** An X25519 key pair. */
export interface EnvelopeKeyPair {
  readonly privateKey: Uint8Array
  readonly publicKey: Uint8Array
}

interface SealEnvelopeInput extends EnvelopeAddress {
  readonly sender: EnvelopeKeyPair
  readonly recipientPublicKey: Uint8Array
  readonly plaintext: string
  readonly cipher: Cipher
  /** Random bytes from the device's secure source. */
  readonly randomBytes: (count: number) => Uint8Array
}

export const sealQuickEnvelope = async ({
  cipher,
  plaintext,
  randomBytes,
  recipientPublicKey,
  sender,
  ...address
}: SealEnvelopeInput): Promise<string> => {
  refuseUnless(sender.privateKey.length === KEY_BYTES, "X25519 private key must be 32 bytes")
  refuseUnless(recipientPublicKey.length === KEY_BYTES, "X25519 public key must be 32 bytes")
  const bound = boundTo(address)
  const once = relayKeyPair(randomBytes(KEY_BYTES))
  const secret = joined(
    deriveRelaySharedSecret(once.privateKey, recipientPublicKey),
    lastingSecret(sender.privateKey, sender.publicKey, recipientPublicKey)
  )
  const salt = joined(once.publicKey, sender.publicKey, recipientPublicKey)
  const key = await cipher(hkdf(sha256, secret, salt, KEY_LABEL, KEY_BYTES))
  const sealed = await key.seal(randomBytes(NONCE_BYTES), new TextEncoder().encode(plaintext), bound)
  return bytesToBase64Url(joined(Uint8Array.of(VERSION), once.publicKey, sender.publicKey, sealed))
}

const bytesOf = (body: string): Uint8Array<ArrayBuffer> => {
  refuseUnless(typeof body === "string" && body.length <= MAX_ENVELOPE_CHARACTERS, "Envelope body is invalid")
  const bytes = base64UrlToBytes(body)
  // Several texts can stand for the same bytes. Only one is accepted, or an envelope could be sent again as another.
  const isWhole = bytes.length >= HEADER_BYTES + TAG_BYTES && bytesToBase64Url(bytes) === body
  refuseUnless(isWhole, "Envelope body is invalid")
  refuseUnless(bytes[0] === VERSION, "Envelope version is unsupported")
  return bytes
}

const senderKey = (bytes: Uint8Array<ArrayBuffer>) => bytes.slice(1 + KEY_BYTES, 1 + 2 * KEY_BYTES)

/** The public key that the envelope names as its sender's. Only opening the envelope proves that it is. */
export const quickEnvelopeSenderPublicKey = (body: string): Uint8Array<ArrayBuffer> =>
  senderKey(bytesOf(body))

interface OpenEnvelopeInput extends EnvelopeAddress {
  readonly recipient: EnvelopeKeyPair
  readonly body: string
  readonly cipher: Cipher
}

/** Rejects whatever was not sealed for this key, under this id and for this mailbox. */
export const openQuickEnvelope = async ({ body, cipher, recipient, ...address }: OpenEnvelopeInput) => {
  refuseUnless(recipient.privateKey.length === KEY_BYTES, "X25519 private key must be 32 bytes")
  const bytes = bytesOf(body)
  const once = bytes.slice(1, 1 + KEY_BYTES)
  const senderPublicKey = senderKey(bytes)
  const bound = boundTo(address)
  const secret = joined(
    deriveRelaySharedSecret(recipient.privateKey, once),
    lastingSecret(recipient.privateKey, recipient.publicKey, senderPublicKey)
  )
  const salt = joined(once, senderPublicKey, recipient.publicKey)
  const key = await cipher(hkdf(sha256, secret, salt, KEY_LABEL, KEY_BYTES))
  const plaintext = await key.open(bytes.subarray(HEADER_BYTES - NONCE_BYTES), bound)
  return { senderPublicKey, plaintext: new TextDecoder("utf-8", { fatal: true }).decode(plaintext) }
}

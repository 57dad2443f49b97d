import { x25519 } from "@noble/curves/ed25519.js"
import { hkdf } from "@noble/hashes/hkdf.js"
import { sha256 } from "@noble/hashes/sha2.js"
import { KEY_BYTES } from "./cipher.ts"
import { labelled } from "./labelled.ts"

// Phone and computer agree on keys that the relay between them cannot know. Both ends derive them from the same texts.

const RELAY_SESSION_KEY_LABEL = "veskora-relay-v01"

/** An X25519 key pair. */
export interface RelayKeyPair {
  readonly privateKey: Uint8Array
  readonly publicKey: Uint8Array
}

/** `privateKey`: 32 bytes from a secure source, or those of an earlier pair. */
export const relayKeyPair = (privateKey: Uint8Array): RelayKeyPair => ({
  privateKey,
  publicKey: x25519.getPublicKey(privateKey)
})

/** Throws for the few public keys with which everybody would share the same secret. */
export const deriveRelaySharedSecret = (privateKey: Uint8Array, publicKey: Uint8Array): Uint8Array => {
  if (privateKey.length !== KEY_BYTES || publicKey.length !== KEY_BYTES) {
    throw new Error("Relay X25519 keys must be 32 bytes.")
  }
  return x25519.getSharedSecret(privateKey, publicKey)
}

/** What both ends know of a session: the random bytes that each has sent, and the ids of computer and session. */
export interface RelaySessionTerms {
  readonly phoneRandom: Uint8Array
  readonly desktopRandom: Uint8Array
  /** The computer's id on the relay. */
  readonly deviceId: string
  readonly sessionId: string
}

export const expandSecret = (
  secret: Uint8Array,
  { desktopRandom, phoneRandom }: RelaySessionTerms,
  info: Uint8Array,
  length: number
): Uint8Array => {
  const salt = new Uint8Array(phoneRandom.length + desktopRandom.length)
  salt.set(phoneRandom)
  salt.set(desktopRandom, phoneRandom.length)
  return hkdf(sha256, secret, salt, info, length)
}

/** Each direction has a key of its own, so that both can count their frames from 1. */
interface RelaySessionKeys {
  readonly phoneToDesktop: Uint8Array
  readonly desktopToPhone: Uint8Array
}

export const deriveRelaySessionKeys = (
  privateKey: Uint8Array,
  peerPublicKey: Uint8Array,
  terms: RelaySessionTerms
): RelaySessionKeys => {
  const secret = deriveRelaySharedSecret(privateKey, peerPublicKey)
  if (terms.phoneRandom.length !== KEY_BYTES || terms.desktopRandom.length !== KEY_BYTES) {
    throw new Error("Relay session nonces must be 32 bytes.")
  }
  const key = (direction: string) =>
    expandSecret(
      secret,
      terms,
      labelled(RELAY_SESSION_KEY_LABEL, terms.deviceId, terms.sessionId, direction),
      KEY_BYTES
    )
  return { phoneToDesktop: key("phone-to-desktop"), desktopToPhone: key("desktop-to-phone") }
}

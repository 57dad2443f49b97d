import { hmac } from "@noble/hashes/hmac.js"
import { sha256 } from "@noble/hashes/sha2.js"
import { bytesToBase64Url } from "./base64Url.ts"
import { labelled } from "./labelled.ts"
import { expandSecret, type RelaySessionTerms } from "./relayKeys.ts"

const PAIRING_SAS_LABEL = "veskora-pair-sas-v01"
const PAIRING_PROOF_LABEL = "veskora-pair-proof-v01"
const ACCOUNT_HINT_LABEL = "veskora-hint-v01"

const ACCOUNT_HINT_CHARACTERS = 12

/** Six digits that are the same on both screens only if nobody sits between phone and computer. */
export const derivePairingSas = (sharedSecret: Uint8Array, terms: RelaySessionTerms): string => {
  const bytes = expandSecret(
    sharedSecret,
    terms,
    labelled(PAIRING_SAS_LABEL, terms.deviceId, terms.sessionId),
    4
  )
  const number = new DataView(bytes.buffer, bytes.byteOffset).getUint32(0)
  return String(number % 1_000_000).padStart(6, "0")
}

/** Shows that the phone read the secret in the computer's QR code, without saying it. */
export const computePairingProof = (
  pairingSecret: Uint8Array,
  {
    deviceId,
    phonePublicKey,
    sessionId
  }: Pick<RelaySessionTerms, "deviceId" | "sessionId"> & {
    /** The phone's public key in base64url, as it was in the handshake. */
    readonly phonePublicKey: string
  }
): string =>
  bytesToBase64Url(
    hmac(sha256, pairingSecret, labelled(PAIRING_PROOF_LABEL, deviceId, sessionId, phonePublicKey))
  )

/** A hint of the account behind a QR code: enough to tell two accounts apart, and too little to find out whose it is. */
export const accountHint = (userId: string): string =>
  bytesToBase64Url(sha256(labelled(ACCOUNT_HINT_LABEL, userId))).slice(0, ACCOUNT_HINT_CHARACTERS)

import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Schema from "effect/Schema"

/** What the phone needs to reach a computer over the relay. */
export const RelayPairingMetadata = Schema.Struct({
  environmentId: EnvironmentId,
  label: Schema.optionalKey(Schema.String),
  /** The computer's own address, or one that leads nowhere for a computer that has none. */
  backendOrigin: Schema.String,
  relayUrl: Schema.String,
  /** The computer's X25519 key, in base64url. */
  publicKey: Schema.String,
  /** The computer's id on the relay. */
  did: Schema.String,
  /** True if the relay has refused to connect the phone: a colleague was signed in at the computer, or it was not online. */
  wasRefused: Schema.optionalKey(Schema.Boolean),
  relayOnly: Schema.optionalKey(Schema.Boolean),
  /** ISO 8601. When the computer learned of this phone, and under which id. */
  deviceRegisteredAt: Schema.optionalKey(Schema.String),
  deviceRegisteredId: Schema.optionalKey(Schema.String),
  /** The computer's version of the protocol that keeps conversations in step, as the computer said last. */
  conversationSyncVersion: Schema.optionalKey(Schema.Number)
})
export type RelayPairingMetadata = typeof RelayPairingMetadata.Type

/** ".invalid" is reserved for addresses that lead nowhere. Saved addresses end with this text, so it must never change. */
const RELAY_ONLY_ORIGIN_SUFFIX = "relay.veskora.invalid"

/** Stands for the address of a computer that is reached over the relay only. `digest` is that of its relay id. */
export const relayOnlyOriginOf = (digest: Uint8Array): string => {
  const digits = Array.from(digest.subarray(0, 16), (byte) => byte.toString(16).padStart(2, "0"))
  return `https://${digits.join("")}.${RELAY_ONLY_ORIGIN_SUFFIX}`
}

/** Whether an address only stands for a computer without one, so that no request can be sent there. */
export const isRelayOnlyBackendOrigin = (address: string): boolean => {
  try {
    return new URL(address).hostname.toLowerCase().endsWith(`.${RELAY_ONLY_ORIGIN_SUFFIX}`)
  } catch {
    return false
  }
}

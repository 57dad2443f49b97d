import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import { KEY_BYTES } from "@quarnix/shared/crypto/cipher"
import { listRelayPairingMetadata } from "../../persistence/connections/relayPairings"

/** The mailbox in which a computer receives commands while it is away, and the key for sealing them. */
export interface OfflineCommandPeer {
  readonly did: string
  readonly publicKey: Uint8Array
}

/** Null for a computer without a mailbox. */
export const resolveOfflineCommandPeer = (environmentId: string): OfflineCommandPeer | null => {
  const pairing = listRelayPairingMetadata().find((each) => each.environmentId === environmentId)
  const did = pairing?.did.trim() ?? ""
  if (pairing === undefined || did === "") return null
  try {
    return { did, publicKey: base64UrlToBytes(pairing.publicKey.trim(), KEY_BYTES) }
  } catch {
    return null
  }
}

import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import { KEY_BYTES } from "@quarnix/shared/crypto/cipher"
import { isMailboxAddress } from "@quarnix/shared/crypto/envelopeRules"

const isPublicKey = (text: string): boolean => {
  try {
    return base64UrlToBytes(text, KEY_BYTES).length === KEY_BYTES
  } catch {
    return false
  }
}

/** Whether something can be sealed for the computer, and addressed to it. */
export const hasValidPairingKey = <Pairing extends Pick<RelayPairingMetadata, "did" | "publicKey">>(
  pairing: Pairing | undefined
): pairing is Pairing =>
  pairing !== undefined && isMailboxAddress(pairing.did) && isPublicKey(pairing.publicKey)

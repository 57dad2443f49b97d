import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import { isMailboxAddress } from "@quarnix/shared/crypto/quickEnvelope"
import { KEY_BYTES } from "@quarnix/shared/crypto/relayKeys"
import { isConvSyncV2Peer } from "../../account/conversationSync"
import { listRelayPairingMetadata } from "../../persistence/relayPairings"

/** A computer that has a mailbox. */
export interface QuickSyncPeer {
  readonly environmentId: EnvironmentId
  /** Its mailbox. */
  readonly did: string
  readonly publicKey: string
  readonly label?: string
  /** Whether it also learns what other computers said, what was deleted, and what went into a case. */
  readonly convSyncV2: boolean
}

const isPublicKey = (text: string): boolean => {
  try {
    return base64UrlToBytes(text, KEY_BYTES).length === KEY_BYTES
  } catch {
    return false
  }
}

/** The computers that are paired right now. */
export const listQuickSyncPeers = (): ReadonlyArray<QuickSyncPeer> =>
  listRelayPairingMetadata().flatMap((pairing) => {
    const { did, environmentId, label, publicKey } = pairing
    if (!isMailboxAddress(did) || !isPublicKey(publicKey)) return []
    return [{ environmentId, did, publicKey, ...(label && { label }), convSyncV2: isConvSyncV2Peer(pairing) }]
  })

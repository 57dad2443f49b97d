import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { isConvSyncV2Peer } from "../../account/conversationSync"
import { listRelayPairingMetadata } from "../../persistence/connections/relayPairings"
import { hasValidPairingKey } from "./pairingKey"

/** A computer that has a mailbox. */
export interface QuickSyncPeer {
  readonly environmentId: EnvironmentId
  /** The id of the computer's mailbox. */
  readonly did: string
  readonly publicKey: string
  readonly label?: string
  /** True if the computer also takes turns from other computers, deletions, and moves into cases. */
  readonly convSyncV2: boolean
}

/** The computers that are paired right now. */
export const listQuickSyncPeers = (): ReadonlyArray<QuickSyncPeer> =>
  listRelayPairingMetadata().flatMap((pairing) => {
    if (!hasValidPairingKey(pairing)) return []
    const { did, environmentId, label, publicKey } = pairing
    return [{ environmentId, did, publicKey, ...(label && { label }), convSyncV2: isConvSyncV2Peer(pairing) }]
  })

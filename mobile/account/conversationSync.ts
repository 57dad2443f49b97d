import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import { relayPairingOf, updateRelayPairing } from "../persistence/connections/relayPairings"

/** From this version on, computers and phones keep each other's conversations in step. */
const CONVERSATION_SYNC_V2 = 2

export const isConvSyncV2Peer = ({ conversationSyncVersion = 0 }: RelayPairingMetadata): boolean =>
  conversationSyncVersion >= CONVERSATION_SYNC_V2

/** Keeps what a computer said last, for when it is away. Null: it said nothing yet. Never fails. */
export const recordConversationSyncVersion = (
  environmentId: EnvironmentId,
  capabilities: ExecutionEnvironmentCapabilities | null
): Effect.Effect<void> => {
  const pairing = relayPairingOf(environmentId)
  const conversationSyncVersion = capabilities?.veskoraConversationSync?.version ?? 0
  if (pairing === null || capabilities === null) return Effect.void
  if ((pairing.conversationSyncVersion ?? 0) === conversationSyncVersion) return Effect.void
  return Effect.catch(
    updateRelayPairing(environmentId, { conversationSyncVersion }),
    logWarningOf({ environmentId })("Could not persist the desktop conversation sync version.")
  )
}

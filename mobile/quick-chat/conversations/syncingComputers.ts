import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { isConvSyncV2Peer } from "../../account/conversationSync"
import type { QuickConversationTransfer } from "../store/conversationRows"

type Pairings = Iterable<RelayPairingMetadata>

/** The computers that keep quick conversations in step with this phone, whether they are awake or not. */
export const convSyncV2EnvironmentIds = (pairings: Pairings): ReadonlySet<EnvironmentId> =>
  new Set([...pairings].filter(isConvSyncV2Peer).map(({ environmentId }) => environmentId))

/** Whether the way into a case is offered, and whether there is anything yet to take along. */
export const quickAddToProjectMenuState = ({
  completedTurnCount,
  onlineConvSyncV2Count
}: {
  readonly onlineConvSyncV2Count: number
  readonly completedTurnCount: number
}) => {
  const visible = onlineConvSyncV2Count > 0
  return { visible, disabled: visible && completedTurnCount === 0 }
}

export type TransferredQuickTarget =
  | { readonly kind: "open"; readonly environmentId: EnvironmentId; readonly threadId: string }
  /** The computer with the case is not paired with this phone. */
  | { readonly kind: "missing"; readonly message: string }

/** Where a conversation goes on that was moved into a case. */
export const resolveTransferredQuickTarget = (
  { ownerMailboxId, projectTitle }: QuickConversationTransfer,
  threadId: string,
  pairings: Pairings
): TransferredQuickTarget => {
  const owner = [...pairings].find(({ did }) => did === ownerMailboxId)
  if (owner !== undefined) return { kind: "open", environmentId: owner.environmentId, threadId }
  const title = projectTitle.trim()
  return { kind: "missing", message: `这条对话已加入案件${title && `《${title}》`}，所在电脑未连接` }
}

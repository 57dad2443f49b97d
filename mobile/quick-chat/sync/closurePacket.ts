import type { QuickPacket, QuickSyncSender } from "@quarnix/contracts/ai/quickSyncPackets"
import type { QuickClosure } from "../store/sync/syncClosures"
import type { QuickSyncPeer } from "./quickPeers"

/** Tells a computer that a conversation was deleted, or into which case it went. */
export const closurePacket = (
  from: QuickSyncSender,
  closure: QuickClosure,
  peers: ReadonlyArray<QuickSyncPeer>
): QuickPacket => {
  const conversation = { id: closure.conversationId }
  if ("deletedAt" in closure) {
    return { v: 1, kind: "quick.delete", from, conversation, deletedAt: closure.deletedAt }
  }
  const { ownerMailboxId: mailboxId, projectId, projectTitle, transferredAt } = closure.transfer
  const label = peers.find(({ did }) => did === mailboxId)?.label
  return {
    v: 1,
    kind: "quick.transfer",
    from,
    conversation,
    project: { id: projectId, title: projectTitle },
    owner: { mailboxId, ...(label && { label }) },
    transferredAt
  }
}

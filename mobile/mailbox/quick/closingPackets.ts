import type { QuickSyncOutboxEntry } from "../../quick-chat/store/sync/outboxRows"
import type { QuickConversationTransfer } from "../../quick-chat/store/conversationRows"
import { listQuickSyncPeers, type QuickSyncPeer } from "./quickPeers"
import { type PhoneIdentity, phoneIdentity, sealPacket } from "./sealPacket"

// A conversation ends on the phone: it is deleted, or goes into a case. The other computers learn of it.

type Entries = Promise<ReadonlyArray<QuickSyncOutboxEntry>>

const sealForOthers = async (
  knowing: ReadonlyArray<string>,
  seal: (phone: PhoneIdentity, peer: QuickSyncPeer) => Promise<QuickSyncOutboxEntry>
): Entries => {
  const peers = listQuickSyncPeers().filter(({ convSyncV2, did }) => convSyncV2 && !knowing.includes(did))
  if (peers.length === 0) return []
  const phone = await phoneIdentity()
  return Promise.all(peers.map((peer) => seal(phone, peer)))
}

/** For all but those that know it already. */
export const sealDeletion = (id: string, deletedAt: string, knowing: ReadonlyArray<string> = []): Entries =>
  sealForOthers(knowing, (phone, peer) =>
    sealPacket(phone, peer, {
      v: 1,
      kind: "quick.delete",
      from: phone.from,
      conversation: { id },
      deletedAt
    })
  )

export const sealTransfer = (
  id: string,
  { ownerMailboxId, projectId, projectTitle, transferredAt }: QuickConversationTransfer,
  ownerLabel: string | undefined,
  knowing: ReadonlyArray<string>
): Entries =>
  sealForOthers(knowing, (phone, peer) =>
    sealPacket(phone, peer, {
      v: 1,
      kind: "quick.transfer",
      from: phone.from,
      conversation: { id },
      project: { id: projectId, title: projectTitle },
      owner: { mailboxId: ownerMailboxId, ...(ownerLabel && { label: ownerLabel }) },
      transferredAt
    })
  )

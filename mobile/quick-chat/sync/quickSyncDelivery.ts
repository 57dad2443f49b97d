import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { storeCell } from "../cells/storeCell"
import { getQuickSyncStatusWithAbandoned, type QuickSyncStatus } from "../store/sync/syncPending"
import { listQuickSyncPeers } from "./quickPeers"
import { quickSyncStateAtom } from "./quickSync"

/** What the computer with that mailbox still lacks. */
export const getQuickChatSyncDeliveryStatus = (did: string): Promise<QuickSyncStatus> => {
  const convSyncV2 = listQuickSyncPeers().some((peer) => peer.did === did && peer.convSyncV2)
  return getQuickSyncStatusWithAbandoned(did, { convSyncV2 })
}

/** Like `getQuickChatSyncDeliveryStatus`, for screens. Updated after each synchronisation. */
export const quickSyncDeliveryAtom = Atom.family((did: string) =>
  storeCell(`quick-chat:delivery:${did}`, {
    read: () => getQuickChatSyncDeliveryStatus(did),
    follow: (listener) => appAtomRegistry.subscribe(quickSyncStateAtom, listener),
    failure: "无法读取同步状态。"
  })
)

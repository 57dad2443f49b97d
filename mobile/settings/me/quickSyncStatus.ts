import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { hasValidPairingKey } from "../../quick-chat/sync/pairingKey"
import type { QuickSyncComputerStatus } from "./quickSyncTexts"

/** The quick conversations that wait for one computer. */
export interface QuickChatDelivery {
  readonly pendingCount: number
  readonly unsentCount: number
  readonly postedCount: number
  /** Since when the oldest has waited, in ISO 8601. */
  readonly oldestPendingAt: string | null
  readonly abandonedCount: number
}

const OVERDUE_AFTER_MS = 86_400_000

export const quickSyncStatus = async (
  pairing: RelayPairingMetadata | undefined,
  deliveryTo: (did: string) => Promise<QuickChatDelivery>,
  /** `isAsleep`: the computer fetches what lies in its mailbox only once it wakes. */
  { isAsleep, now = Date.now }: { readonly isAsleep: boolean; readonly now?: () => number }
): Promise<QuickSyncComputerStatus> => {
  if (!hasValidPairingKey(pairing)) return { kind: "unpaired" }
  const delivery = await deliveryTo(pairing.did)
  const { abandonedCount, oldestPendingAt, postedCount } = delivery
  if (abandonedCount > 0) return { kind: "abandoned", count: abandonedCount }
  if (oldestPendingAt !== null && now() - Date.parse(oldestPendingAt) > OVERDUE_AFTER_MS) {
    return { kind: "overdue" }
  }
  const waiting = delivery.pendingCount + delivery.unsentCount
  if (waiting > 0) return { kind: "pending", count: waiting }
  return isAsleep && postedCount > 0 ? { kind: "posted", count: postedCount } : { kind: "synced" }
}

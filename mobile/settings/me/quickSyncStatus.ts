import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import type { QuickSyncComputerStatus } from "./quickSyncTexts"

/** What waits for one computer. */
export interface QuickChatDelivery {
  readonly pendingCount: number
  /** ISO 8601: since when the oldest has waited. */
  readonly oldestPendingAt: string | null
  readonly abandonedCount: number
}

const OVERDUE_AFTER_MS = 86_400_000

const isPublicKey = (text: string): boolean => {
  try {
    base64UrlToBytes(text, 32)
    return true
  } catch {
    return false
  }
}

/** Whether something can be sealed for the computer, and addressed to it. */
const canReceive = (pairing: RelayPairingMetadata | undefined): pairing is RelayPairingMetadata =>
  pairing !== undefined && /^[A-Za-z0-9._:-]{1,128}$/.test(pairing.did) && isPublicKey(pairing.publicKey)

export const quickSyncStatus = async (
  pairing: RelayPairingMetadata | undefined,
  deliveryTo: (did: string) => Promise<QuickChatDelivery>,
  now: () => number = Date.now
): Promise<QuickSyncComputerStatus> => {
  if (!canReceive(pairing)) return { kind: "unpaired" }
  const { abandonedCount, oldestPendingAt, pendingCount } = await deliveryTo(pairing.did)
  if (abandonedCount > 0) return { kind: "abandoned", count: abandonedCount }
  if (oldestPendingAt !== null && now() - Date.parse(oldestPendingAt) > OVERDUE_AFTER_MS) {
    return { kind: "overdue" }
  }
  return pendingCount > 0 ? { kind: "pending", count: pendingCount } : { kind: "synced" }
}

import { BEING_CONNECTED, WAITS_FOR_NETWORK } from "@quarnix/client-runtime/connection/presentation"
import type { RelayPairingMetadata } from "@quarnix/client-runtime/relay/relayPairing"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { displayComputerName } from "../../connection/computers/computerNames"
import type { TabEnvironment, TabEnvironments } from "../../connection/computers/tabEnvironments"
import { hasValidPairingKey } from "../../quick-chat/sync/pairingKey"
import { QUICK_SYNC_UNPAIRED_COPY } from "../../settings/me/quickSyncTexts"

type Pairing = Pick<RelayPairingMetadata, "label" | "did" | "publicKey">

export interface ToolsSyncComputer {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly online: boolean
  /** The id of the computer's mailbox. Null if the phone has no valid key to encrypt for it. */
  readonly did: string | null
  readonly subtitle: string
}

export interface ToolsSyncSummary {
  readonly paired: boolean
  readonly title: string
  readonly subtitle: string
  readonly computers: ReadonlyArray<ToolsSyncComputer>
}

const computerSubtitle = (
  { connectionState: state, isComing }: Partial<TabEnvironment>,
  /** How many conversations wait for the computer. Null if none can be sent to it. */
  pendingCount: number | null
): string => {
  if (state === "connected") return "在线 · 案卷与对话实时接力"
  if (isComing) return BEING_CONNECTED
  if (pendingCount === null) return QUICK_SYNC_UNPAIRED_COPY
  if (state === "offline") {
    return `${WAITS_FOR_NETWORK} · ${pendingCount > 0 ? `${pendingCount} 条新对话待同步` : "联网后自动同步"}`
  }
  return pendingCount > 0 ? `休眠中 · ${pendingCount} 条新对话待唤醒落盘` : "休眠中 · 唤醒后自动同步"
}

/** How the phone and its computers stand. Those that are only known by their pairing come last. */
export const buildToolsSyncSummary = ({
  environments,
  isBeingRead = false,
  pairings,
  pendingFor
}: TabEnvironments & {
  readonly pairings: ReadonlyMap<EnvironmentId, Pairing>
  /** How many conversations wait for the computer with that mailbox. */
  readonly pendingFor: (did: string) => number
}): ToolsSyncSummary => {
  const known = new Map(environments.map((computer) => [computer.environmentId, computer]))
  const computers = [...new Set([...known.keys(), ...pairings.keys()])].map(
    (environmentId): ToolsSyncComputer => {
      const computer = known.get(environmentId)
      const pairing = pairings.get(environmentId)
      const did = hasValidPairingKey(pairing) ? pairing.did : null
      return {
        environmentId,
        label: computer?.fullName ?? (displayComputerName(pairing?.label ?? "") || "电脑"),
        online: computer?.connectionState === "connected",
        did,
        subtitle: computerSubtitle(
          computer ?? { isComing: isBeingRead },
          did === null ? null : pendingFor(did)
        )
      }
    }
  )
  const paired = computers.some(({ did }) => did !== null)
  // A computer that was added by its address has no pairing, but the phone is not alone.
  const unpairedTitle = computers.length > 0 ? "加密同步还没开启" : "手机独立运行模式"
  return {
    paired,
    title: paired ? "端到端加密已开启" : unpairedTitle,
    subtitle: paired
      ? "对话与案卷经设备密钥加密同步；电脑休眠时随身工具与律助照常可用"
      : "扫码配对电脑后可双向加密同步案卷与排期",
    computers
  }
}

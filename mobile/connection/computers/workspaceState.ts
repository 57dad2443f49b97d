import type { NetworkStatus } from "@quarnix/client-runtime/connection/connectionState"
import type { ConnectionPresentation } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentShellSummary } from "@quarnix/client-runtime/state/shell/shellAtoms"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { displayComputerName } from "./computerNames"
import type { PresentedEnvironment } from "./environmentPresentation"

/** A paired computer as lists and rows show it. */
export interface WorkspaceEnvironment {
  readonly environmentId: EnvironmentId
  /** The computer's short name, for places that it shares with something else, such as a case. */
  readonly environmentLabel: string
  /** The computer's name where computers are listed, chosen or removed. */
  readonly fullName: string
  /** The name that the computer has by itself, which can be changed. */
  readonly ownName: string
  /** The address to show. Empty for a computer that has no address of its own. */
  readonly displayUrl: string
  readonly isRelayManaged: boolean
  /** True if the computer has no address that could be shown or changed. */
  readonly relayOnly: boolean
  readonly connectionState: ConnectionPresentation["phase"]
  readonly connectionError: string | null
  readonly connectionErrorTraceId: string | null
  readonly connectionBlockedReason: ConnectionPresentation["blockedReason"]
}

/** The state of all computers together. */
export interface WorkspaceState {
  readonly isLoadingConnections: boolean
  readonly hasConnections: boolean
  /** True if each computer has sent its list, now or before. */
  readonly hasLoadedShellSnapshot: boolean
  readonly hasPendingShellSnapshot: boolean
  readonly hasReadyEnvironment: boolean
  readonly hasConnectingEnvironment: boolean
  readonly connectingEnvironments: ReadonlyArray<WorkspaceEnvironment>
  readonly connectionState: ConnectionPresentation["phase"]
  readonly connectionError: string | null
  /** The computers that another phone has taken over. */
  readonly replacedEnvironments: ReadonlyArray<WorkspaceEnvironment>
  readonly shellSnapshotError: string | null
  readonly latestCachedSnapshotReceivedAt: string | null
  readonly networkStatus: NetworkStatus
}

export const projectWorkspaceEnvironment = (environment: PresentedEnvironment): WorkspaceEnvironment => ({
  environmentId: environment.environmentId,
  environmentLabel: environment.label,
  fullName: environment.fullName,
  ownName: displayComputerName(environment.entry.target.label),
  displayUrl: environment.displayUrl ?? "",
  isRelayManaged: environment.relayManaged,
  relayOnly: environment.relayOnly,
  connectionState: environment.connection.phase,
  connectionError: environment.connection.error,
  connectionErrorTraceId: environment.connection.traceId,
  connectionBlockedReason: environment.connection.blockedReason
})

/** If computers are in different states, the first of these counts for all of them together. */
const STATES_BY_WEIGHT = ["connected", "reconnecting", "connecting", "error", "offline"] as const

export const projectWorkspaceState = ({
  environments,
  isReady,
  networkStatus,
  shellSummary
}: {
  readonly isReady: boolean
  readonly networkStatus: NetworkStatus
  readonly environments: ReadonlyArray<WorkspaceEnvironment>
  readonly shellSummary: EnvironmentShellSummary
}): WorkspaceState => {
  const states = new Set(environments.map(({ connectionState }) => connectionState))
  const isOffline = networkStatus === "offline"
  const overallState = () => {
    if (environments.length === 0) return "available"
    return isOffline ? "offline" : (STATES_BY_WEIGHT.find((state) => states.has(state)) ?? "available")
  }
  const connectingEnvironments = environments.filter(
    ({ connectionState }) => connectionState === "connecting" || connectionState === "reconnecting"
  )
  return {
    isLoadingConnections: !isReady,
    hasConnections: environments.length > 0,
    hasLoadedShellSnapshot: shellSummary.isWhole,
    hasPendingShellSnapshot: shellSummary.hasSynchronizingShell,
    hasReadyEnvironment: !isOffline && states.has("connected"),
    hasConnectingEnvironment: connectingEnvironments.length > 0,
    connectingEnvironments,
    connectionState: overallState(),
    connectionError: environments.find(({ connectionError }) => connectionError)?.connectionError ?? null,
    replacedEnvironments: environments.filter(
      ({ connectionBlockedReason }) => connectionBlockedReason === "replaced"
    ),
    shellSnapshotError: shellSummary.firstError,
    latestCachedSnapshotReceivedAt: shellSummary.latestSnapshotUpdatedAt,
    networkStatus
  }
}

import { PHONE_OFFLINE, REPLACED } from "@quarnix/client-runtime/connection/presentation"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import type { WorkspaceEnvironment, WorkspaceState } from "../../connection/computers/workspaceState"
import { userFacingErrorText } from "../../theme/text/errorTexts"

export interface ConnectionStatusPresentation {
  readonly label: string
  /** Whether waiting helps. */
  readonly showsProgress: boolean
}

const labelOf = (state: WorkspaceState): string | null => {
  const { connectingEnvironments, connectionError, hasLoadedShellSnapshot, hasPendingShellSnapshot } = state
  if (state.networkStatus === "offline") return PHONE_OFFLINE
  if (state.replacedEnvironments.length > 0) return REPLACED
  const [first] = connectingEnvironments
  if (first !== undefined) {
    return connectingEnvironments.length === 1
      ? `正在重新连接 ${first.environmentLabel}`
      : `正在重新连接 ${connectingEnvironments.length} 个电脑`
  }
  if (connectionError !== null) return userFacingErrorText(connectionError, "连接失败")
  if (hasPendingShellSnapshot) return hasLoadedShellSnapshot ? "正在同步会话…" : "正在加载会话…"
  return hasLoadedShellSnapshot && !state.hasReadyEnvironment ? "未连接" : null
}

/** What is wrong with the connections, or under way; null when all is well. */
const workspaceConnectionStatusPresentation = (
  state: WorkspaceState
): ConnectionStatusPresentation | null => {
  const label = labelOf(state)
  if (label === null) return null
  const isStuck =
    state.networkStatus === "offline" ||
    state.replacedEnvironments.length > 0 ||
    state.connectionError !== null
  return {
    label,
    showsProgress: !isStuck && (state.hasConnectingEnvironment || state.hasPendingShellSnapshot)
  }
}

/** The state as far as it concerns the target. Quick questions need no computer, only a network. */
const scopeWorkspaceStateToTarget = (
  state: WorkspaceState,
  environments: ReadonlyArray<WorkspaceEnvironment>,
  target: HomeConversationTarget
): WorkspaceState => {
  if (target.kind === "quick") {
    return {
      ...state,
      connectingEnvironments: [],
      hasConnectingEnvironment: false,
      replacedEnvironments: [],
      connectionError: null,
      hasPendingShellSnapshot: false,
      hasReadyEnvironment: true
    }
  }
  const isTarget = ({ environmentId }: WorkspaceEnvironment) => environmentId === target.environmentId
  const computer = environments.find(isTarget)
  const connectingEnvironments = state.connectingEnvironments.filter(isTarget)
  return {
    ...state,
    connectingEnvironments,
    hasConnectingEnvironment: connectingEnvironments.length > 0,
    replacedEnvironments: state.replacedEnvironments.filter(isTarget),
    connectionError: computer?.connectionError ?? null,
    hasReadyEnvironment: state.networkStatus !== "offline" && computer?.connectionState === "connected"
  }
}

export const targetedConnectionStatusPresentation = (
  state: WorkspaceState,
  environments: ReadonlyArray<WorkspaceEnvironment>,
  target: HomeConversationTarget | undefined
): ConnectionStatusPresentation | null =>
  workspaceConnectionStatusPresentation(
    target === undefined ? state : scopeWorkspaceStateToTarget(state, environments, target)
  )

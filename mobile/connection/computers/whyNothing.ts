import type { WorkspaceState } from "./workspaceState"

/** The state of all saved computers taken together. */
export type ComputerCatalogState = Pick<
  WorkspaceState,
  | "connectionError"
  | "connectionState"
  | "hasConnections"
  | "hasLoadedShellSnapshot"
  | "hasPendingShellSnapshot"
  | "isLoadingConnections"
>

/**
 * Why a list of what lies on the computers is empty. It is "none there" only once all computers have sent their lists: while one
 * is connected, another may still be connecting, or be away.
 */
export const whyNothing = (
  state: ComputerCatalogState
): "reading" | "no computer" | "offline" | "connecting" | "away" | "none there" => {
  const { connectionError, connectionState } = state
  if (state.isLoadingConnections) return "reading"
  if (!state.hasConnections) return "no computer"
  if (state.hasLoadedShellSnapshot) return "none there"
  if (connectionState === "offline") return "offline"
  if (connectionState === "connected" && state.hasPendingShellSnapshot) return "connecting"
  const isConnecting = ["connected", "connecting", "reconnecting"].includes(connectionState)
  return isConnecting && connectionError === null ? "connecting" : "away"
}

/** What both an empty list and an empty choice say of computers that are away. */
export const AWAY_HINT = "已保存的电脑处于离线状态。请检查 URL 或启动电脑后重试。"

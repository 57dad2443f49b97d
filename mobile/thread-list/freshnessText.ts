import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import type { EnvironmentShellSummary } from "@quarnix/client-runtime/state/shell/shellAtoms"
import type { WorkspaceState } from "../connection/computers/workspaceState"
import { relativeTime } from "../theme/time/relativeTime"

/** Says how old the list is, and why. Of a live list, it says at most that the part of some computer is still loading. */
export const freshnessText = (
  { hasLiveShell, hasSnapshot, hasSynchronizingShell, isWhole }: EnvironmentShellSummary,
  connection: Pick<WorkspaceState, "connectionError" | "connectionState">,
  /**
   * When a computer was last connected: up to then, the list was up to date. Null if the connection ended before
   * that was noted.
   */
  lastContact: string | null,
  now: number,
  /** Names the computers whose part of the list is even older. */
  older = ""
): string | null => {
  if (!hasSnapshot) return null
  if (hasLiveShell) return isWhole ? null : "还有电脑的会话正在加载"
  const age = lastContact === null ? "本机保存" : relativeTime(lastContact, now)
  const shown = `显示的是${age}的内容${older}`
  const { connectionError, connectionState } = connection
  if (connectionState === "offline") return `${PHONE_OFFLINE}，${shown}`
  if (connectionState === "error" && connectionError !== null) {
    // Some reasons are whole sentences, which say what to do.
    return connectionError.endsWith("。") ? `${connectionError}${shown}` : `${connectionError}，${shown}`
  }
  return hasSynchronizingShell ? `正在更新，${shown}` : `电脑未连接，${shown}`
}

import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"

/** The state of all saved computers taken together. */
export interface ComputerCatalogState {
  readonly isLoadingConnections: boolean
  readonly hasConnections: boolean
  readonly connectionState: "available" | "connected" | "connecting" | "reconnecting" | "offline" | "error"
  readonly hasLoadedShellSnapshot: boolean
  readonly connectionError: string | null
}

interface EmptyText {
  readonly title: string
  readonly detail: string
  readonly isBusy?: true
}

/** Why there is no conversation to show. That there is none is said only once a computer has told so. */
export const homeEmptyText = (state: ComputerCatalogState, projectCount: number): EmptyText => {
  const { connectionError, connectionState } = state
  if (state.isLoadingConnections) {
    return { title: "正在加载电脑", detail: "正在检查本机保存的电脑。", isBusy: true }
  }
  if (!state.hasConnections) {
    return { title: "尚未连接电脑", detail: "添加电脑以加载案件并开始会话。" }
  }
  if (state.hasLoadedShellSnapshot) {
    return projectCount > 0
      ? { title: "还没有会话", detail: "创建任务，在已连接的案件中开始新会话。" }
      : { title: "未找到案件", detail: "已连接的电脑没有返回案件。" }
  }
  if (connectionState === "offline") {
    return { title: PHONE_OFFLINE, detail: "连上网络后，这里会显示电脑上的案件和会话。" }
  }
  const isConnecting = connectionState === "connecting" || connectionState === "reconnecting"
  if (connectionState === "connected" || (isConnecting && connectionError === null)) {
    return { title: "正在连接电脑", detail: "正在从已保存的电脑加载案件和会话。", isBusy: true }
  }
  return {
    title: "电脑不可用",
    detail: connectionError ?? "已保存的电脑处于离线状态。请检查 URL 或启动电脑后重试。"
  }
}

import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import type { ComputerCatalogState } from "../../thread-list/homeEmptyText"

export interface NoCaseReason {
  readonly title?: string
  readonly detail: string
}

/** Why there is no case to choose. Where the computers have cases, but none for this, `ownReason` says so. */
export const whyNoCase = (
  catalog: ComputerCatalogState & { readonly hasConnectingEnvironment: boolean },
  ownReason: NoCaseReason = { detail: "已连接的电脑没有返回案件。" }
): Required<NoCaseReason> & { readonly isWaiting?: true } => {
  const { connectionError, connectionState, hasConnections, hasLoadedShellSnapshot } = catalog
  if (catalog.isLoadingConnections) {
    return { title: "正在加载电脑", detail: "正在检查本机保存的电脑。", isWaiting: true }
  }
  if (!hasConnections) return { title: "尚未连接电脑", detail: "添加电脑后再创建任务。" }
  if (!hasLoadedShellSnapshot && connectionState === "offline") {
    return { title: PHONE_OFFLINE, detail: "连上网络后，这里会显示电脑上的案件。" }
  }
  if (!hasLoadedShellSnapshot && ["available", "error"].includes(connectionState)) {
    return {
      title: "电脑不可用",
      detail: connectionError ?? "已保存的电脑处于离线状态。请检查 URL 或启动电脑后重试。"
    }
  }
  return !hasLoadedShellSnapshot && catalog.hasConnectingEnvironment && connectionError === null
    ? { title: "正在连接电脑", detail: "正在从已保存的电脑加载案件。", isWaiting: true }
    : { title: "未找到案件", ...ownReason }
}

import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { AWAY_HINT, type ComputerCatalogState, whyNothing } from "../../connection/computers/whyNothing"

export interface NoCaseReason {
  readonly title?: string
  readonly detail: string
}

/** Why there is no case to choose. Where the computers have cases, but none for this, `ownReason` says so. */
export const whyNoCase = (
  catalog: ComputerCatalogState,
  ownReason: NoCaseReason = { detail: "已连接的电脑没有返回案件。" }
): Required<NoCaseReason> & { readonly isWaiting?: true } => {
  switch (whyNothing(catalog)) {
    case "reading":
      return { title: "正在加载电脑", detail: "正在检查本机保存的电脑。", isWaiting: true }
    case "no computer":
      return { title: "尚未连接电脑", detail: "添加电脑后再创建任务。" }
    case "offline":
      return { title: PHONE_OFFLINE, detail: "连上网络后，这里会显示电脑上的案件。" }
    case "connecting":
      return { title: "正在连接电脑", detail: "正在从已保存的电脑加载案件。", isWaiting: true }
    case "away":
      return { title: "电脑不可用", detail: catalog.connectionError ?? AWAY_HINT }
    case "none there":
      return { title: "未找到案件", ...ownReason }
  }
}

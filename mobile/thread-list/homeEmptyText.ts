import { PHONE_OFFLINE } from "@quarnix/client-runtime/connection/presentation"
import { AWAY_HINT, type ComputerCatalogState, whyNothing } from "../connection/computers/whyNothing"

interface EmptyText {
  readonly title: string
  readonly detail: string
  readonly isBusy?: true
}

/** Why there is no conversation to show. */
export const homeEmptyText = (state: ComputerCatalogState, projectCount: number): EmptyText => {
  switch (whyNothing(state)) {
    case "reading":
      return { title: "正在加载电脑", detail: "正在检查本机保存的电脑。", isBusy: true }
    case "no computer":
      return { title: "尚未连接电脑", detail: "添加电脑以加载案件并开始会话。" }
    case "offline":
      return { title: PHONE_OFFLINE, detail: "连上网络后，这里会显示电脑上的案件和会话。" }
    case "connecting":
      return { title: "正在连接电脑", detail: "正在从已保存的电脑加载案件和会话。", isBusy: true }
    case "away":
      return { title: "电脑不可用", detail: state.connectionError ?? AWAY_HINT }
    case "none there":
      return projectCount > 0
        ? { title: "还没有会话", detail: "创建任务，在已连接的案件中开始新会话。" }
        : { title: "未找到案件", detail: "已连接的电脑没有返回案件。" }
  }
}

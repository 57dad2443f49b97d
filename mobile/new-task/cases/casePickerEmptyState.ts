import type { ComputerCatalogState } from "../../thread-list/homeEmptyText"

/** What a chosen case is for. */
const MODES = ["new-task", "home", "add-to-project", "quick-to-project"] as const
export type CasePickerMode = (typeof MODES)[number]

export const casePickerMode = (selectionMode: string | null): CasePickerMode =>
  MODES.find((mode) => mode === selectionMode) ?? "new-task"

interface CasePickerEmptyState {
  readonly title: string
  readonly detail: string
  readonly loading: boolean
}

const state = (title: string, detail: string, loading = false): CasePickerEmptyState => ({
  title,
  detail,
  loading
})

/** Why there is no case to choose. */
export const casePickerEmptyState = (
  mode: CasePickerMode,
  catalog: ComputerCatalogState & { readonly hasConnectingEnvironment: boolean }
): CasePickerEmptyState => {
  const { connectionError, connectionState, hasConnections, hasLoadedShellSnapshot } = catalog
  if (mode === "quick-to-project") {
    return state("没有在线的电脑可加入案件", "需要至少一台已连接、版本较新的电脑，并且电脑上有案件。")
  }
  if (mode === "add-to-project") return state("没有可加入的案件", "对话会话只能加入案件。")
  if (catalog.isLoadingConnections) return state("正在加载电脑", "正在检查本机保存的电脑。", true)
  if (!hasConnections) return state("尚未连接电脑", "添加电脑后再创建任务。")
  if (!hasLoadedShellSnapshot && ["available", "offline", "error"].includes(connectionState)) {
    return state("电脑不可用", connectionError ?? "已保存的电脑处于离线状态。请检查 URL 或启动电脑后重试。")
  }
  return !hasLoadedShellSnapshot && catalog.hasConnectingEnvironment && connectionError === null
    ? state("正在连接电脑", "正在从已保存的电脑加载案件。", true)
    : state("未找到案件", "已连接的电脑没有返回案件。")
}

import { ActivityIndicator, View } from "react-native"
import { useSafeAreaInsets } from "../platform/safeArea"
import { EmptyState } from "../theme/views/EmptyState"

/** How the saved computers are together. */
export interface ComputerCatalogState {
  readonly isLoadingConnections: boolean
  readonly hasConnections: boolean
  readonly connectionState: "available" | "connected" | "connecting" | "reconnecting" | "offline" | "error"
  readonly hasLoadedShellSnapshot: boolean
  readonly connectionError: string | null
  readonly hasConnectingEnvironment: boolean
  readonly hasReadyEnvironment: boolean
}

interface EmptyText {
  readonly title: string
  readonly detail: string
  readonly isBusy?: true
}

export const homeEmptyText = (state: ComputerCatalogState, projectCount: number): EmptyText => {
  if (state.isLoadingConnections) {
    return { title: "正在加载电脑", detail: "正在检查本机保存的电脑。", isBusy: true }
  }
  if (!state.hasConnections) {
    return { title: "尚未连接电脑", detail: "添加电脑以加载案件并开始会话。" }
  }
  if (["available", "offline", "error"].includes(state.connectionState) && !state.hasLoadedShellSnapshot) {
    return {
      title: "电脑不可用",
      detail: state.connectionError ?? "已保存的电脑处于离线状态。请检查 URL 或启动电脑后重试。"
    }
  }
  if (state.hasConnectingEnvironment && !state.hasLoadedShellSnapshot && state.connectionError === null) {
    return { title: "正在连接电脑", detail: "正在从已保存的电脑加载案件和会话。", isBusy: true }
  }
  return projectCount > 0 || !state.hasLoadedShellSnapshot
    ? { title: "还没有会话", detail: "创建任务，在已连接的案件中开始新会话。" }
    : { title: "未找到案件", detail: "已连接的电脑没有返回案件。" }
}

export function HomeEmptyState(props: {
  readonly catalogState: ComputerCatalogState
  readonly projectCount: number
  readonly onAddConnection: () => void
}) {
  const { catalogState, onAddConnection, projectCount } = props
  const { bottom } = useSafeAreaInsets()
  const { detail, isBusy, title } = homeEmptyText(catalogState, projectCount)
  return (
    <View
      className="w-full max-w-[430px] flex-1 justify-center self-center"
      style={{ paddingBottom: Math.max(bottom, 24) }}
    >
      <EmptyState
        variant="plain"
        title={title}
        detail={detail}
        {...(!catalogState.hasReadyEnvironment && { actionLabel: "添加电脑", onAction: onAddConnection })}
      />
      {isBusy && <ActivityIndicator />}
    </View>
  )
}

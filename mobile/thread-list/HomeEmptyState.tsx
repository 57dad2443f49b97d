import { ActivityIndicator, View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { EmptyState } from "../theme/views/EmptyState"
import { type ComputerCatalogState, homeEmptyText } from "./homeEmptyText"

export function HomeEmptyState(props: {
  readonly catalogState: ComputerCatalogState & { readonly hasReadyEnvironment: boolean }
  readonly projectCount: number
  readonly onAddConnection: () => void
  readonly onOpenComputers: () => void
}) {
  const { catalogState, onAddConnection, onOpenComputers, projectCount } = props
  const { bottom } = useSafeAreaInsets()
  const { detail, isBusy, title } = homeEmptyText(catalogState, projectCount)
  const action =
    catalogState.connectionState === "error"
      ? { actionLabel: "查看电脑", onAction: onOpenComputers }
      : { actionLabel: "添加电脑", onAction: onAddConnection }
  return (
    <View
      className="w-full max-w-[430px] flex-1 justify-center self-center"
      style={{ paddingBottom: Math.max(bottom, 24) }}
    >
      <EmptyState title={title} detail={detail} {...(!catalogState.hasReadyEnvironment && action)} />
      {isBusy && <ActivityIndicator colorClassName="accent-icon-muted" />}
    </View>
  )
}

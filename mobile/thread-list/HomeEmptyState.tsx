import { useNavigation } from "@react-navigation/native"
import { ActivityIndicator, View } from "react-native"
import { useWorkspaceState } from "../connection/computers/environments"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { EmptyState } from "../theme/views/EmptyState"
import { homeEmptyText } from "./homeEmptyText"

/** Shown in place of the conversations: why there are none, and what can be done about it. */
export function HomeEmptyState({ projectCount }: { readonly projectCount: number }) {
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const { state } = useWorkspaceState()
  const { detail, isBusy, title } = homeEmptyText(state, projectCount)
  const action =
    state.connectionState === "error"
      ? { actionLabel: "查看电脑", onAction: () => navigation.navigate("Connections") }
      : {
          actionLabel: "添加电脑",
          onAction: () => navigation.navigate("ConnectionsNew", { mode: "scan_qr" })
        }
  const reason = (
    <View
      className="w-full max-w-[430px] flex-1 justify-center self-center"
      style={{ paddingBottom: Math.max(bottom, 24) }}
    >
      <EmptyState title={title} detail={detail} {...(!state.hasReadyEnvironment && action)} />
      {isBusy && <ActivityIndicator colorClassName="accent-icon-muted" />}
    </View>
  )
  const isNewcomer = !state.isLoadingConnections && !state.hasConnections
  // With a saved computer, the stored conversations show in a moment, and the reason would only flash.
  return isNewcomer ? reason : <AfterAMoment>{reason}</AfterAMoment>
}

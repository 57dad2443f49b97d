import { useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { View } from "react-native"
import { chooseHomeTarget, leaveAskedCase } from "../../connection/computers/homeConversationTarget"
import { SINGLE_COLUMN_MAX_WIDTH } from "../../frame/workspace/contentGeometry"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { NewConversationHeader } from "./NewConversationHeader"
import { NewConversationScreen } from "./NewConversationScreen"

/** A new conversation as a screen of its own. */
export default function HomeRouteScreen() {
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const environmentId = useRouteText("Home")("selectEnvironmentId")
  useEffect(() => {
    if (environmentId === null) return
    chooseHomeTarget({ kind: "computer", environmentId })
    navigation.setParams({ selectEnvironmentId: undefined })
  }, [environmentId, navigation])
  useEffect(() => leaveAskedCase, [])
  return (
    <View className="flex-1 bg-screen">
      <NewConversationHeader />
      <NewConversationScreen
        isReplaced
        bottomPadding={Math.max(bottom, 12)}
        maxWidth={SINGLE_COLUMN_MAX_WIDTH}
      />
    </View>
  )
}

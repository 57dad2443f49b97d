import { useFocusEffect, useNavigation } from "@react-navigation/native"
import { useCallback, useEffect, useMemo } from "react"
import { View } from "react-native"
import { questionAddress } from "../../composer/beginQuestion"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import {
  askInCase,
  chooseHomeTarget,
  leaveAskedCase,
  useChosenInstead
} from "../../connection/computers/homeConversationTarget"
import { SINGLE_COLUMN_MAX_WIDTH } from "../../frame/workspace/contentGeometry"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useRouteText } from "../../theme/navigation/useRouteText"
import { NewConversationHeader } from "./NewConversationHeader"
import { NewConversationScreen } from "./NewConversationScreen"

/**
 * What the question on this screen is about. It stands in the address, and is there again after a new start and after
 * another client's case was looked up and asked about above this screen.
 */
const useOwnCase = () => {
  const navigation = useNavigation()
  const given = useRouteText("Home")
  const [environmentId, projectId] = [given("environmentId"), given("projectId")]
  const isForPhone = given("asks") === "phone"
  const own = useMemo((): HomeConversationTarget | null => {
    if (isForPhone) return { kind: "quick" }
    return environmentId === null
      ? null
      : { kind: "computer", environmentId, ...(projectId !== null && { projectId }) }
  }, [environmentId, isForPhone, projectId])
  useFocusEffect(
    useCallback(() => {
      if (own === null) leaveAskedCase()
      else askInCase(own)
    }, [own])
  )
  // What she chooses for this question counts after a new start, too.
  const chosen = useChosenInstead(own)
  useEffect(() => {
    if (chosen !== null) navigation.replaceParams(questionAddress(chosen))
  }, [chosen, navigation])
  useEffect(() => (own === null ? undefined : () => leaveAskedCase(own)), [own])
}

/** A new conversation as a screen of its own. */
export default function HomeRouteScreen() {
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  // First, because the computer that a link names is chosen for the question on this screen, and not for one below.
  useOwnCase()
  const environmentId = useRouteText("Home")("selectEnvironmentId")
  useEffect(() => {
    if (environmentId === null) return
    chooseHomeTarget({ kind: "computer", environmentId })
    navigation.setParams({ selectEnvironmentId: undefined })
  }, [environmentId, navigation])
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

import { StackActions, useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { View } from "react-native"

/** The conversations have a tab of their own; links to them lead there. */
export default function ConversationsRouteScreen() {
  const navigation = useNavigation()
  useEffect(() => navigation.dispatch(StackActions.popTo("MainTabs", { tab: "chats" })), [navigation])
  return <View className="flex-1 bg-screen" />
}

import { StackActions, useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { ComingPage } from "../theme/views/ComingPage"

/** Some of the screens that are yet to come draw their own way back, so here is one for all. */
export default function ComingScreen() {
  const navigation = useNavigation()
  return (
    <View className="flex-1 justify-center bg-screen">
      <ComingPage
        action={{ label: "返回首页", onPress: () => navigation.dispatch(StackActions.popTo("MainTabs")) }}
      />
    </View>
  )
}

import { StackActions, useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { AppText } from "../theme/text/AppText"
import { Button } from "../theme/views/Button"

export default function NotFoundScreen() {
  const navigation = useNavigation()
  return (
    <View className="flex-1 items-center justify-center gap-4 bg-screen px-6 py-8">
      <AppText selectable accessibilityRole="header" className="text-center font-orvel-bold text-2xl">
        找不到页面
      </AppText>
      <Button label="返回首页" onPress={() => navigation.dispatch(StackActions.popTo("MainTabs"))} />
    </View>
  )
}

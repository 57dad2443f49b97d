import { StackActions, useNavigation } from "@react-navigation/native"
import { Pressable, ScrollView } from "react-native"
import { AppText } from "../theme/text/AppText"

export default function NotFoundScreen() {
  const navigation = useNavigation()
  return (
    <ScrollView
      className="flex-1 bg-screen"
      contentContainerClassName="flex-grow items-center justify-center gap-4 px-6 py-8"
    >
      <AppText selectable accessibilityRole="header" className="font-orvel-bold text-2xl">
        找不到页面
      </AppText>
      <Pressable
        accessibilityRole="button"
        className="min-h-11 justify-center rounded-full bg-primary px-5 py-3.5"
        onPress={() => navigation.dispatch(StackActions.popTo("MainTabs"))}
      >
        <AppText className="font-orvel-bold text-primary-foreground">返回首页</AppText>
      </Pressable>
    </ScrollView>
  )
}

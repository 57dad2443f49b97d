import { StackActions, useNavigation } from "@react-navigation/native"
import { View } from "react-native"
import { EmptyState } from "../theme/views/EmptyState"

/** Stands where a screen will be. Some of those draw their own way back, so here is one for all. */
export default function ComingScreen() {
  const navigation = useNavigation()
  return (
    <View className="flex-1 justify-center bg-screen">
      <EmptyState
        variant="plain"
        title="还没有开放"
        detail="这个功能会在之后的版本中提供。"
        actionLabel="返回首页"
        onAction={() => navigation.dispatch(StackActions.popTo("MainTabs"))}
      />
    </View>
  )
}

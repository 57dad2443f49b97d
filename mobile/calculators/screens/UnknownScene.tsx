import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"

/** For a link that names no scene. */
export function UnknownScene() {
  return (
    <View className="flex-1 items-center justify-center bg-screen p-8">
      <AppText className="text-center text-base text-foreground-muted">找不到这个计算场景</AppText>
    </View>
  )
}

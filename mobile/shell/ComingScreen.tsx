import { EmptyState } from "../theme/views/EmptyState"
import { View } from "react-native"

/** Stands where a screen will be. */
export default function ComingScreen() {
  return (
    <View className="flex-1 justify-center bg-screen">
      <EmptyState title="还没有开放" detail="这个功能会在之后的版本中提供。" />
    </View>
  )
}

import { View } from "react-native"
import { ShimmeringText } from "./ShimmeringText"
import { WorkLogIcon } from "./WorkLogIcon"

export function ThreadThinkingRow() {
  return (
    <View
      accessible
      accessibilityRole="text"
      accessibilityLabel="思考中"
      className="min-h-11 flex-row items-center gap-2"
    >
      <WorkLogIcon icon="brain" />
      <ShimmeringText text="思考中" />
    </View>
  )
}

import { View } from "react-native"
import { joinClasses } from "../../theme/joinClasses"

/** More segments would leave no room for the words beside the bar. */
const MOST_SEGMENTS = 12

/** How far a case has come. */
export function StageBar({ index, total }: { readonly index: number; readonly total: number }) {
  return (
    <View className="flex-row gap-0.5">
      {Array.from({ length: Math.min(total, MOST_SEGMENTS) }, (_, position) => (
        <View
          key={position}
          className={joinClasses(
            "h-1 w-2.5 rounded-full",
            position <= index ? "bg-foreground-secondary" : "bg-border"
          )}
        />
      ))}
    </View>
  )
}

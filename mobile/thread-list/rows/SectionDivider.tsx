import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"

/** Says what the rows below it have in common. */
export function ThreadListV2SectionDivider({
  isNarrow = false,
  label
}: {
  readonly label: string
  /** True in a list that has a margin of its own. */
  readonly isNarrow?: boolean
}) {
  return (
    <View className={`flex-row items-center gap-3 pb-1 pt-5 ${isNarrow ? "px-3" : "px-4"}`}>
      <AppText accessibilityRole="header" className="text-xs text-foreground-muted">
        {label}
      </AppText>
      <View className="h-px flex-1 bg-border-subtle" />
    </View>
  )
}

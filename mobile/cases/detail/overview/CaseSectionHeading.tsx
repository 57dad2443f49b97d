import { View } from "react-native"
import { AppText } from "../../../theme/text/AppText"

export function CaseSectionHeading({
  count,
  right,
  title
}: {
  readonly title: string
  readonly count?: number
  readonly right?: string | null
}) {
  return (
    <View className="mb-1 mt-7 flex-row items-baseline gap-2">
      <AppText accessibilityRole="header" className="font-orvel-bold text-lg">
        {title}
      </AppText>
      {count !== undefined && (
        <AppText className="text-base tabular-nums text-foreground-muted">{count}</AppText>
      )}
      <View className="flex-1 items-end">
        {right != null && <AppText className="text-sm text-foreground-muted">{right}</AppText>}
      </View>
    </View>
  )
}

import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"

/** Says what the rows below it have in common. */
export function ThreadListV2SectionDivider({ label }: { readonly label: string }) {
  return (
    <View className="flex-row items-center gap-3 px-4 pb-1 pt-5">
      <AppText accessibilityRole="header" className="text-xs text-foreground-muted">
        {label}
      </AppText>
      <View className="h-px flex-1 bg-border-subtle" />
    </View>
  )
}

import { View } from "react-native"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { VeskoraWordmark } from "../../theme/brand/VeskoraWordmark"
import { AppText } from "../../theme/text/AppText"

/** The app's name, below a document. */
export function DocumentWatermark() {
  return (
    <View
      accessible
      accessibilityRole="text"
      accessibilityLabel="梧岚 · 本地律师工作台"
      className="mt-8 flex-row items-center justify-end gap-1.5 opacity-45"
    >
      <OrvelWordmark height={14} colorClassName="accent-icon" />
      <VeskoraWordmark height={12} />
      <View className="h-3 w-px bg-separator" />
      <AppText className="text-3xs text-foreground-muted">本地律师工作台</AppText>
    </View>
  )
}

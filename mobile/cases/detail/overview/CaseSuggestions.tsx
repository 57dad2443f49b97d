import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { Pressable, View } from "react-native"
import { showAlert } from "../../../platform/screen/alerts"
import { AppText } from "../../../theme/text/AppText"
import { SectionHeading } from "../../../theme/views/SectionHeading"

const tellWhere = () => showAlert("梧岚建议", "在电脑上的梧岚里逐条看。")

/** Changes to the case's record that the computer suggests. */
export function CaseSuggestions({ count, preview }: VeskoraCaseOverview["suggestions"]) {
  if (count <= 0) return null
  const title = `有 ${count} 处可以更新档案`
  return (
    <View>
      <SectionHeading className="mt-7" title="梧岚建议" />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${title}，看一下`}
        onPress={tellWhere}
        className="min-h-14 flex-row items-center gap-3 py-2.5 active:opacity-60"
      >
        <View className="min-w-0 flex-1 gap-0.5">
          <AppText numberOfLines={2} className="text-base">
            {title}
          </AppText>
          {preview[0] !== undefined && (
            <AppText numberOfLines={2} className="text-sm text-foreground-muted">
              {preview[0]}
            </AppText>
          )}
        </View>
        <View className="rounded-full bg-subtle px-3 py-1.5">
          <AppText className="font-orvel-medium text-sm">看一下</AppText>
        </View>
      </Pressable>
    </View>
  )
}

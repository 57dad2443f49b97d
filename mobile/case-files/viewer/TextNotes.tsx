import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"

/** Stands above a text of which the computer has sent only a part. */
export function CutShortNote() {
  return (
    <View className="mb-3 gap-0.5 rounded-2xl bg-subtle-strong px-4 py-3">
      <AppText className="font-orvel-bold text-sm">内容较长</AppText>
      <AppText className="text-sm text-foreground-muted">当前仅显示文件开头的一部分内容。</AppText>
    </View>
  )
}

export function LegacyDesktopHint() {
  return (
    <AppText className="py-3 text-center text-xs text-foreground-muted">
      电脑端 1.5.3 起可在手机上预览和保存。
    </AppText>
  )
}

import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import { SpokenAlert } from "../../theme/views/SpokenAlert"

interface ThreadSendRejectionBannerProps {
  readonly reason: string
  readonly onDismiss: () => void
}

/** Says why a message is still in the field. */
export function ThreadSendRejectionBanner({ onDismiss, reason }: ThreadSendRejectionBannerProps) {
  const text = `没发出去：${reason}`
  return (
    <View
      accessibilityRole="alert"
      accessibilityLabel={text}
      className="flex-row items-center gap-2.5 rounded-2xl border border-border bg-card py-1 pr-1 pl-4"
    >
      <SpokenAlert text={text} />
      <View className="h-2 w-2 rounded-full bg-danger-foreground" />
      <AppText className="min-w-0 flex-1 py-2 text-sm">{text}</AppText>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="关闭提示"
        onPress={onDismiss}
        className="h-11 w-11 items-center justify-center rounded-full active:bg-subtle"
      >
        <SymbolView name="xmark" size={14} tintColorClassName="accent-icon-muted" />
      </Pressable>
    </View>
  )
}

import { View } from "react-native"
import { AppText } from "../../theme/text/AppText"
import { IconButton } from "../../theme/views/IconButton"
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
      <IconButton icon="xmark" size={14} tint="accent-icon-muted" label="关闭提示" onPress={onDismiss} />
    </View>
  )
}

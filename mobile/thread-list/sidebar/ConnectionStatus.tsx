import { ActivityIndicator, Pressable } from "react-native"
import Animated, { FadeIn } from "react-native-reanimated"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"
import type { ConnectionStatusPresentation } from "./workspaceConnectionStatus"

export interface ConnectionStatusProps {
  /** The title of a page is larger than one in a bar. */
  readonly size?: "navbar" | "pageTitle"
  readonly maxWidth?: number
  readonly statusOffset?: number
  readonly onPress?: () => void
}

const SIZES = {
  navbar: { symbol: 15, text: 16 },
  pageTitle: { symbol: 17, text: 20 }
} as const

/** Stands where a title would, for as long as something is wrong. */
export function ConnectionStatus({
  maxWidth,
  onPress,
  presentation: { label, showsProgress },
  size = "navbar",
  statusOffset = 0
}: ConnectionStatusProps & { readonly presentation: ConnectionStatusPresentation }) {
  const { symbol, text } = SIZES[size]
  return (
    <Animated.View
      entering={FadeIn.duration(250)}
      className="min-w-0 max-w-full shrink"
      style={{ marginLeft: statusOffset, maxWidth }}
    >
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={label}
        accessibilityHint="打开电脑设置"
        disabled={onPress === undefined}
        hitSlop={8}
        onPress={onPress}
        className="min-h-7 flex-row items-center gap-2 active:opacity-70"
      >
        {showsProgress ? (
          <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
        ) : (
          <SymbolView name="wifi.slash" size={symbol} tintColorClassName="accent-icon-muted" />
        )}
        <AppText
          numberOfLines={1}
          className="min-w-0 shrink font-orvel-bold text-foreground-muted"
          style={{ fontSize: text }}
        >
          {label}
        </AppText>
      </Pressable>
    </Animated.View>
  )
}

import { Pressable, View } from "react-native"
import { SymbolView } from "../theme/icons/SymbolView"
import type { SymbolName } from "../theme/icons/symbolIcons"

interface PillButtonProps {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  /** Without one it is what one sees of a menu's trigger. */
  readonly onPress?: () => void
}

const BUTTON = "h-11 w-11 items-center justify-center active:opacity-60"

/** One button of a bar's glass pill. */
export function PillButton({ accessibilityLabel, icon, onPress }: PillButtonProps) {
  const symbol = <SymbolView name={icon} size={20} tintColorClassName="accent-foreground" />
  return onPress === undefined ? (
    <View className={BUTTON}>{symbol}</View>
  ) : (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      onPress={onPress}
      className={BUTTON}
    >
      {symbol}
    </Pressable>
  )
}

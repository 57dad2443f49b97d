import { Pressable, View } from "react-native"
import type { SymbolName } from "../theme/icons/symbolIcons"
import { SymbolView } from "../theme/icons/SymbolView"
import { joinClasses } from "../theme/joinClasses"
import { wayBack } from "../theme/presses/pressGuard"
import { AppText } from "../theme/text/AppText"

interface PillButtonProps {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  /** Shown beside the icon. */
  readonly text?: string
  /** Left out where the button opens a menu: then the menu's trigger around it takes the press. */
  readonly onPress?: () => void
}

const BUTTON = "h-11 min-w-11 flex-row items-center justify-center active:opacity-60"

/** One button of a bar's glass pill. */
export function PillButton({ accessibilityLabel, icon, onPress, text }: PillButtonProps) {
  const symbol = (
    <>
      <SymbolView name={icon} size={20} tintColorClassName="accent-foreground" />
      {text !== undefined && (
        <AppText numberOfLines={1} className="ml-1 font-orvel-medium text-sm">
          {text}
        </AppText>
      )}
    </>
  )
  return onPress === undefined ? (
    <View className={BUTTON}>{symbol}</View>
  ) : (
    <Pressable
      ref={icon === "chevron.left" ? wayBack : null}
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      onPress={onPress}
      className={joinClasses(BUTTON, text !== undefined && "px-3")}
    >
      {symbol}
    </Pressable>
  )
}

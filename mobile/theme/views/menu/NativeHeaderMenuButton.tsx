import { View } from "react-native"
import { useUniwindTheme } from "../../appearance/appearance"
import type { SymbolName } from "../../icons/symbolIcons"
import { SymbolView } from "../../icons/SymbolView"
import type { MenuProps } from "./AndroidAnchoredMenu"
import { ControlPillMenu } from "./ControlPillMenu"

/** Symbols fill their frames differently, and shall look equally large in one bar. */
const NATIVE_HEADER_SYMBOL_FRAME: { readonly [Name in SymbolName & string]?: number } = {
  ellipsis: 23.8,
  "line.3.horizontal.decrease.circle": 26.2,
  "line.3.horizontal.decrease.circle.fill": 26.2
}

interface NativeHeaderMenuButtonProps extends Pick<
  MenuProps,
  "accessibilityLabel" | "actions" | "onPressAction" | "title"
> {
  readonly icon: SymbolName & string
  readonly slotWidth?: number | undefined
  /** The theme's text colour where it is left out. */
  readonly tintColor?: string | undefined
}

/** A menu behind a symbol, as large as header bars of the system have them. */
export function NativeHeaderMenuButton({
  icon,
  slotWidth = 36,
  tintColor,
  ...menu
}: NativeHeaderMenuButtonProps) {
  const colours = useUniwindTheme()
  return (
    <ControlPillMenu {...menu}>
      <View className="h-9 items-center justify-center" style={{ width: slotWidth }}>
        <SymbolView
          name={icon}
          size={NATIVE_HEADER_SYMBOL_FRAME[icon]}
          tintColor={tintColor ?? colours["--color-foreground"]}
        />
      </View>
    </ControlPillMenu>
  )
}

import { View } from "react-native"
import { useUniwindTheme } from "../appearance"
import { SymbolView } from "../icons/SymbolView"
import type { SymbolName } from "../icons/symbolIcons"
import type { MenuProps } from "./AndroidAnchoredMenu"
import { ControlPillMenu } from "./ControlPillMenu"

/** Symbols that fill their frame differently, drawn so that they look equally large in a header bar. */
const NATIVE_HEADER_SYMBOL_FRAME: Readonly<Record<string, number>> = {
  ellipsis: 23.8,
  "line.3.horizontal.decrease.circle": 26.2,
  "line.3.horizontal.decrease.circle.fill": 26.2
}

export interface NativeHeaderMenuButtonProps extends Omit<MenuProps, "className" | "style"> {
  readonly icon: SymbolName & string
  readonly slotWidth?: number | undefined
  readonly tintColor?: string | undefined
}

/** A menu behind one symbol of a header bar. */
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

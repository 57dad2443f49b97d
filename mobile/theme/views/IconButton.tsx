import { Pressable } from "react-native"
import type { SymbolName } from "../icons/symbolIcons"
import { SymbolView } from "../icons/SymbolView"

interface IconButtonProps {
  readonly icon: SymbolName
  /** What a screen reader says. */
  readonly label: string
  readonly size?: number
  readonly tint?: "accent-foreground" | "accent-icon" | "accent-icon-muted"
  readonly onPress: () => void
}

/** A quiet button that is a symbol and nothing else, within a row or a bar. */
export function IconButton({ icon, label, onPress, size = 18, tint = "accent-icon" }: IconButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      className="h-11 w-11 items-center justify-center rounded-full active:bg-subtle"
    >
      <SymbolView name={icon} size={size} tintColorClassName={tint} />
    </Pressable>
  )
}

import type { ReactNode } from "react"
import type { ColorValue } from "react-native"
import { withUniwind } from "uniwind"
import { LineIcon, type LineIconProps } from "./LineIcon"
import { type SymbolName, symbolIcon } from "./symbolIcons"

interface SymbolDrawingProps extends Omit<LineIconProps, "name" | "color"> {
  readonly name: SymbolName
  readonly tintColor?: ColorValue | undefined
  /** Drawn in place of a symbol that the app has no icon for. */
  readonly fallback?: ReactNode
  /** The rendering mode and weight of the system's own symbols; the app's icons have one of each. */
  readonly type?: "monochrome" | "hierarchical"
  readonly weight?: "regular" | "semibold"
}

function SymbolDrawing({ name, tintColor, fallback = null, size, style, ...rest }: SymbolDrawingProps) {
  const icon = symbolIcon(name)
  if (icon === undefined) return fallback
  return (
    <LineIcon
      name={icon}
      size={size}
      color={typeof tintColor === "string" ? tintColor : undefined}
      style={style}
      accessibilityLabel={rest.accessibilityLabel}
      testID={rest.testID}
    />
  )
}

/** A system symbol in one colour: `tintColor`, or a class such as "accent-icon" as `tintColorClassName`. */
export const SymbolView = withUniwind(SymbolDrawing)

import { LineIcon } from "./LineIcon"
import { symbolIcon } from "./symbolIcons"
import type * as Native from "./SymbolView"

/** "accent-icon" names the colour of the variable --color-icon. To ask the browser what it is costs a layout each time. */
const colorOf = (className: string | undefined) => className?.replace(/^accent-(.+)$/, "var(--color-$1)")

export const SymbolView: typeof Native.SymbolView = (({
  name,
  tintColor,
  tintColorClassName,
  fallback = null,
  ...rest
}) => {
  const icon = symbolIcon(name)
  if (icon === undefined) return fallback
  return (
    <LineIcon
      name={icon}
      color={typeof tintColor === "string" ? tintColor : colorOf(tintColorClassName)}
      size={rest.size}
      style={rest.style}
      accessibilityLabel={rest.accessibilityLabel}
      testID={rest.testID}
    />
  )
}) as typeof Native.SymbolView

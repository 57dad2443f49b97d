import { StyleSheet } from "react-native"
import { KNOWN_ICONS } from "./knownIcons"
import type * as Native from "./LineIcon"

export type { LineIconProps } from "./LineIcon"

/** Plain SVG elements, because a browser draws these without a library. */
export const LineIcon: typeof Native.LineIcon = ({
  name,
  size = 20,
  color,
  style,
  accessibilityLabel,
  testID
}) => {
  const body = KNOWN_ICONS[name]
  if (body === undefined) return null
  return (
    <svg
      width={size}
      height={size}
      viewBox={body.viewBox}
      color={color}
      // The views around it are flex boxes, in which an inline element would stand on a line of text.
      style={{ display: "block", flexShrink: 0, ...(StyleSheet.flatten(style) as object) }}
      {...(accessibilityLabel === undefined
        ? { "aria-hidden": true }
        : { role: "img", "aria-label": accessibilityLabel })}
      data-testid={testID}
    >
      {body.els.map(({ t: Shape, ...attributes }, position) => (
        <Shape key={position} {...attributes} />
      ))}
    </svg>
  )
}

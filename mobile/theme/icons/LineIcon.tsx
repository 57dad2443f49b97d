import type { StyleProp, ViewStyle } from "react-native"
import Svg, { Circle, Path } from "react-native-svg"
import type { LineIconElement } from "./iconShapes"
import { KNOWN_ICONS } from "./knownIcons"
import type { LineIconName } from "./lineIconBodies"

export interface LineIconProps {
  readonly name: LineIconName
  readonly size?: number | undefined
  /** The colour of the icon. Without it, the icon is drawn in the platform's default colour. */
  readonly color?: string | undefined
  readonly style?: StyleProp<ViewStyle>
  readonly accessibilityLabel?: string | undefined
  readonly testID?: string | undefined
}

/** Keeps the size of an icon beside a long text: the text gives way. */
const RIGID = { flexShrink: 0 } as const

/** The attributes of a shape for SVG. Those without a value are left out, so that SVG's defaults hold. */
const attributes = (element: LineIconElement, color: string | undefined) =>
  Object.fromEntries(
    Object.entries(element)
      .filter(([name]) => name !== "t")
      .map(([name, value]) => [name, value === "currentColor" ? color : value])
      .filter(([, value]) => value !== undefined)
  )

export function LineIcon({ name, size = 20, color, style, accessibilityLabel, testID }: LineIconProps) {
  const body = KNOWN_ICONS[name]
  if (body === undefined) return null
  const { viewBox, els } = body
  return (
    <Svg
      width={size}
      height={size}
      viewBox={viewBox}
      style={[RIGID, style]}
      {...(accessibilityLabel !== undefined && { accessibilityLabel })}
      {...(testID !== undefined && { testID })}
    >
      {els.map((element, position) => {
        const Shape = element.t === "path" ? Path : Circle
        return <Shape key={position} {...attributes(element, color)} />
      })}
    </Svg>
  )
}

import type { ColorValue } from "react-native"
import Svg, { Path } from "react-native-svg"
import { withUniwind } from "uniwind"
import { useUniwindTheme } from "../appearance/appearance"
import { BRAND_BLUE, MARK_RING, MARK_SIGNAL, MARK_VIEW_BOX } from "./wordmarkShapes"

function Mark({ height, color }: { readonly height: number; readonly color?: ColorValue | undefined }) {
  // A browser takes the colour of the text around; a phone would take black, also on a dark screen.
  const foreground = useUniwindTheme()["--color-foreground"]
  return (
    <Svg
      width={height}
      height={height}
      viewBox={MARK_VIEW_BOX}
      accessibilityLabel="梧岚"
      color={color ?? foreground}
    >
      <Path d={MARK_RING} fill="currentColor" fillRule="evenodd" />
      <Path d={MARK_SIGNAL} fill={BRAND_BLUE} />
    </Svg>
  )
}

/** The round logo mark, in `color` or in that of a class given as `colorClassName`. */
export const OrvelWordmark = withUniwind(Mark)

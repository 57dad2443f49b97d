import type { ColorValue } from "react-native"
import Svg, { Path } from "react-native-svg"
import { withUniwind } from "uniwind"
import { BRAND_BLUE, MARK_RING, MARK_SIGNAL, MARK_VIEW_BOX } from "./wordmarkShapes"

function Mark({ height, color }: { readonly height: number; readonly color?: ColorValue | undefined }) {
  return (
    <Svg
      width={height}
      height={height}
      viewBox={MARK_VIEW_BOX}
      accessibilityLabel="梧岚"
      {...(color !== undefined && { color })}
    >
      <Path d={MARK_RING} fill="currentColor" fillRule="evenodd" />
      <Path d={MARK_SIGNAL} fill={BRAND_BLUE} />
    </Svg>
  )
}

/** The round logo mark, in `color` or in that of a class given as `colorClassName`. */
export const OrvelWordmark = withUniwind(Mark)

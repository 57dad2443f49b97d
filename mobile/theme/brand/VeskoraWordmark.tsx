import Svg, { Circle, Path } from "react-native-svg"
import { useUniwindTheme } from "../appearance/appearance"
import {
  BRAND_BLUE,
  ZH_DOT_ORA,
  ZH_DOT_VESK,
  ZH_HEIGHT,
  ZH_STROKES,
  ZH_VIEW_BOX,
  ZH_WIDTH
} from "./wordmarkShapes"

/** The product's name as the brand writes it. */
export function VeskoraWordmark({
  height,
  accentDot = false
}: {
  readonly height: number
  readonly accentDot?: boolean | undefined
}) {
  const foreground = useUniwindTheme()["--color-foreground"]
  return (
    <Svg
      width={(height * ZH_WIDTH) / ZH_HEIGHT}
      height={height}
      viewBox={ZH_VIEW_BOX}
      accessibilityLabel="梧岚"
    >
      {ZH_STROKES.map((outline) => (
        <Path key={outline} d={outline} fill={foreground} />
      ))}
      <Circle {...ZH_DOT_VESK} fill={accentDot ? BRAND_BLUE : foreground} />
      <Circle {...ZH_DOT_ORA} fill={foreground} />
    </Svg>
  )
}

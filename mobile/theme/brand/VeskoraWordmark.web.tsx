import type * as Native from "./VeskoraWordmark"
import {
  BRAND_BLUE,
  ZH_DOT_ORA,
  ZH_DOT_VESK,
  ZH_HEIGHT,
  ZH_STROKES,
  ZH_VIEW_BOX,
  ZH_WIDTH
} from "./wordmarkShapes"

const FOREGROUND = "var(--color-foreground)"

/** The first screen has it on a tablet, so it is drawn without a library. */
export const VeskoraWordmark: typeof Native.VeskoraWordmark = ({ accentDot = false, height }) => (
  <svg
    width={(height * ZH_WIDTH) / ZH_HEIGHT}
    height={height}
    viewBox={ZH_VIEW_BOX}
    role="img"
    aria-label="梧岚"
  >
    {ZH_STROKES.map((outline) => (
      <path key={outline} d={outline} fill={FOREGROUND} />
    ))}
    <circle {...ZH_DOT_VESK} fill={accentDot ? BRAND_BLUE : FOREGROUND} />
    <circle {...ZH_DOT_ORA} fill={FOREGROUND} />
  </svg>
)

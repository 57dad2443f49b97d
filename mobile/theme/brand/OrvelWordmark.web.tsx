import type * as Native from "./OrvelWordmark"
import { BRAND_BLUE, MARK_RING, MARK_SIGNAL, MARK_VIEW_BOX } from "./wordmarkShapes"

const colourOf = (className: string | undefined) => className?.replace(/^accent-(.+)$/, "var(--color-$1)")

/** Plain SVG elements, because a browser draws these without a library. */
export const OrvelWordmark = (({ color, colorClassName, height }) => (
  <svg
    width={height}
    height={height}
    viewBox={MARK_VIEW_BOX}
    role="img"
    aria-label="梧岚"
    color={typeof color === "string" ? color : colourOf(colorClassName)}
    style={{ display: "block", flexShrink: 0 }}
  >
    <path d={MARK_RING} fill="currentColor" fillRule="evenodd" />
    <path d={MARK_SIGNAL} fill={BRAND_BLUE} />
  </svg>
)) as typeof Native.OrvelWordmark

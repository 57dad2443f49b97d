import type * as Native from "./SvgPicture"

/** An `img` keeps the drawing's ids to itself: two drawings on one page may have gradients of the same id. */
export const SvgPicture: typeof Native.SvgPicture = ({ accessibilityLabel, size, svg }) => (
  <img
    src={`data:image/svg+xml,${encodeURIComponent(svg)}`}
    width={size}
    height={size}
    alt={accessibilityLabel}
    style={{ display: "block", flexShrink: 0 }}
  />
)

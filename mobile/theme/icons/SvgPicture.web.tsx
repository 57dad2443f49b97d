import type * as Native from "./SvgPicture"

/** As a picture, its names stay its own: two drawings on one page may call their gradients alike. */
export const SvgPicture: typeof Native.SvgPicture = ({ accessibilityLabel, size, svg }) => (
  <img
    src={`data:image/svg+xml,${encodeURIComponent(svg)}`}
    width={size}
    height={size}
    alt={accessibilityLabel}
    style={{ display: "block", flexShrink: 0 }}
  />
)

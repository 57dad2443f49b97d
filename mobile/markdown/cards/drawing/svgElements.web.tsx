import type { ComponentProps } from "react"
import type * as Native from "./svgElements"

// The browser draws SVG by itself, and React gives its attributes the same names as the phone's kit does.

export const Circle = "circle" as unknown as typeof Native.Circle
export const ClipPath = "clipPath" as unknown as typeof Native.ClipPath
export const Defs = "defs" as unknown as typeof Native.Defs
export const Ellipse = "ellipse" as unknown as typeof Native.Ellipse
export const G = "g" as unknown as typeof Native.G
export const Line = "line" as unknown as typeof Native.Line
export const Marker = "marker" as unknown as typeof Native.Marker
export const Path = "path" as unknown as typeof Native.Path
export const Polygon = "polygon" as unknown as typeof Native.Polygon
export const Polyline = "polyline" as unknown as typeof Native.Polyline
export const Rect = "rect" as unknown as typeof Native.Rect
export const TSpan = "tspan" as unknown as typeof Native.TSpan

export const Svg = ((props: ComponentProps<"svg">) => (
  <svg aria-hidden style={{ display: "block" }} {...props} />
)) as unknown as typeof Native.Svg

/** For a whole text, a browser reads `dominant-baseline` and not `alignment-baseline`. */
export const SvgText = (({ alignmentBaseline, ...props }: ComponentProps<"text">) => (
  <text dominantBaseline={alignmentBaseline as ComponentProps<"text">["dominantBaseline"]} {...props} />
)) as unknown as typeof Native.SvgText

export const readyToDraw: typeof Native.readyToDraw = (drawing) => drawing

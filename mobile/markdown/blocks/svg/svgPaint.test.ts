import { expect, it } from "vitest"
import { type RichSvgElement, sanitizeRichSvg } from "./sanitizeRichSvg"
import {
  ROOT_SVG_CONTEXT,
  svgChildContext,
  svgElementProps,
  type SvgPalette,
  type SvgRenderContext,
  withOwnIds
} from "./svgPaint"

const colour = (name: string) => ({ line: `${name} line`, fill: `${name} fill` })
const PALETTE: SvgPalette = {
  ground: "ground",
  text: "text",
  textSecondary: "secondary",
  borderStrong: "strong",
  colors: {
    blue: colour("blue"),
    teal: colour("teal"),
    green: colour("green"),
    amber: colour("amber"),
    red: colour("red"),
    gray: colour("gray")
  }
}

/** The look of the innermost element. */
const paintOf = (markup: string) => {
  const drawing = sanitizeRichSvg(`<svg viewBox="0 0 9 9">${markup}</svg>`)
  const paint = (element: RichSvgElement, context: SvgRenderContext): object => {
    const [inner] = element.children
    return typeof inner === "object"
      ? paint(inner, svgChildContext(element, context))
      : svgElementProps(element, context, PALETTE)
  }
  return paint(drawing!.root, ROOT_SVG_CONTEXT)
}

const EDGE = { fill: "none", stroke: "strong", strokeWidth: 1.5 }
const ARROWHEAD = { fill: "strong", stroke: "none" }

it.each([
  [
    '<g class="c-red c-blue"><rect class="edge"/></g>',
    { fill: "blue fill", stroke: "blue line", strokeWidth: 1.2 }
  ],
  ['<rect class="c-blue"/>', {}],
  ['<rect fill="#fff" stroke="#000"/>', { ...EDGE, fill: "ground" }],
  ['<g class="c-blue"><rect fill="#fff"/></g>', { fill: "blue fill", stroke: "blue line", strokeWidth: 1.2 }],
  ['<g class="c-blue"><path d="M0 0" class="edge"/></g>', { d: "M0 0", ...EDGE }],
  [
    '<g class="c-blue"><path d="M0 0" fill="currentColor"/></g>',
    { d: "M0 0", fill: "currentColor", stroke: "blue line", strokeWidth: 1.2 }
  ],
  ['<path d="M0 0"/>', { d: "M0 0", fill: "none" }],
  ['<g class="c-red"><line/></g>', EDGE],
  ['<marker class="c-red"><line/></marker>', ARROWHEAD],
  ['<marker><path d="M0 0"/></marker>', { d: "M0 0", ...ARROWHEAD }],
  [
    '<g class="c-red"><text class="ts th" font-size="30" stroke="none">x</text></g>',
    { fill: "secondary", fontSize: 14, fontWeight: "500" }
  ],
  ['<g class="c-red"><text font-weight="bold">x</text></g>', { fill: "red line", fontSize: 13 }]
])("%s", (markup, expected) => {
  expect(paintOf(markup)).toEqual(expected)
})

it("keeps the arrows of two drawings apart", () => {
  const props = { id: "arrow", markerEnd: "url(#arrow)", x: 1, fill: "none" }
  expect(withOwnIds(props, "a-")).toEqual({ ...props, id: "a-arrow", markerEnd: "url(#a-arrow)" })
})

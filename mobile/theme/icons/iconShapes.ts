/** One shape of an icon. Every field but `t` is an attribute of the SVG element of that name. */
export interface LineIconElement {
  readonly t: "path" | "circle"
  readonly fill: "none" | "currentColor"
  readonly stroke?: "currentColor"
  readonly strokeWidth?: number
  readonly strokeLinecap?: "round"
  readonly strokeLinejoin?: "round"
  readonly d?: string
  readonly cx?: number
  readonly cy?: number
  readonly r?: number
}

export interface LineIconBody {
  readonly viewBox: string
  /** The shapes of the icon, in the order in which they are drawn. */
  readonly els: ReadonlyArray<LineIconElement>
}

const OUTLINE = {
  fill: "none",
  stroke: "currentColor",
  strokeWidth: 1.5,
  strokeLinecap: "round",
  strokeLinejoin: "round"
} as const

export const icon = (...els: ReadonlyArray<LineIconElement>): LineIconBody => ({ viewBox: "0 0 24 24", els })
export const stroke = (d: string): LineIconElement => ({ t: "path", ...OUTLINE, d })
export const ring = (cx: number, cy: number, r: number): LineIconElement => ({
  t: "circle",
  ...OUTLINE,
  cx,
  cy,
  r
})
export const fill = (d: string): LineIconElement => ({ t: "path", fill: "currentColor", d })

import type { CSSProperties, KeyboardEvent } from "react"
import type { TextStyle } from "react-native"
import type * as Native from "./paperElements"
import { type PaperRole, PICK_TINT, usePaperLook } from "./paperLook"

export type { Placed } from "./paperElements"

// A long pleading has a thousand blocks: bare elements cost a fraction of views, are selected across, and are read out
// as what they are.

const AREA = "-mx-1.5 rounded px-1.5"

const areaProps = ({ isPicked, onPick, placedRef }: Native.PaperArea) => ({
  ref: placedRef,
  className: onPick === null ? AREA : `${AREA} cursor-pointer active:bg-[rgba(37,99,235,0.08)]`,
  style: isPicked ? { backgroundColor: PICK_TINT } : undefined,
  ...(onPick !== null && {
    role: "button",
    "aria-description": "复制这一段",
    tabIndex: 0,
    onClick: onPick,
    onKeyDown: ({ key }: KeyboardEvent) => key === "Enter" && onPick()
  })
})

export const paperArea: typeof Native.paperArea = ({ children, ...area }) => (
  <div {...areaProps(area)}>{children}</div>
)

/** The paragraph is its own area, which saves a long pleading a thousand elements. */
export const paperParagraph: typeof Native.paperParagraph = (_, area, textAlign, words) => {
  const { className, ...props } = areaProps(area)
  return (
    <p {...props} className={textAlign === "right" ? `${className} text-right` : className}>
      {words}
    </p>
  )
}

/** `contentVisibility` clips at the edges. The padding leaves room for a picked block, whose tint is wider than the text. */
export const PaperGroup: typeof Native.PaperGroup = ({ children, guessedHeight }) => (
  <div
    className="-mx-1.5 px-1.5"
    style={{ contentVisibility: "auto", containIntrinsicSize: `auto ${guessedHeight}px` }}
  >
    {children}
  </div>
)

const ELEMENTS: Readonly<Record<PaperRole, "h1" | "h2" | "p" | "pre">> = {
  title: "h1",
  heading: "h2",
  body: "p",
  quote: "p",
  code: "pre",
  cell: "p",
  headCell: "p"
}

const toCss = ({ lineHeight, ...style }: TextStyle): CSSProperties =>
  ({ ...style, ...(lineHeight !== undefined && { lineHeight: `${lineHeight}px` }) }) as CSSProperties

/** Everything in it inherits the look of body text. */
export const PaperBody: typeof Native.PaperBody = ({ children }) => (
  <div className="wrap-anywhere whitespace-pre-wrap select-text" style={toCss(usePaperLook().text.body)}>
    {children}
  </div>
)

export const paperText: typeof Native.paperText = ({ text }, { children, role, style }) => {
  const Element = ELEMENTS[role]
  const own = role === "body" ? style : { ...text[role], ...style }
  // A "pre" element does not wrap by itself, and would run over the edge of the sheet.
  return <Element style={own && { ...toCss(own), whiteSpace: "inherit" }}>{children}</Element>
}

export const paperSpan: typeof Native.paperSpan = (key, style, words) => (
  <span key={key} style={toCss(style)}>
    {words}
  </span>
)

import type { CSSProperties } from "react"
import type * as Native from "./elements"

export type { ElementProps } from "./elements"

const element = (name: string) => name as unknown as typeof Native.Box

export const Box = element("div")
export const Quote = element("blockquote")
export const BulletList = element("ul")
export const NumberedList = element("ol")
export const Item = element("li")

export const Code: typeof Native.Code = ({ className = "", style, children }) => (
  <pre className={`font-mono ${className}`} style={style as CSSProperties | undefined}>
    {children}
  </pre>
)
export const CodePart = element("span") as typeof Native.CodePart

export const Label: typeof Native.Label = ({ className = "", style, children }) => (
  <span className={`select-none ${className}`} style={style as CSSProperties | undefined}>
    {children}
  </span>
)

export const lineSize: typeof Native.lineSize = (fontSize, lineHeight) =>
  ({ fontSize, lineHeight: `${lineHeight}px` }) as object

export const skippedWhenFar: typeof Native.skippedWhenFar = (height) =>
  ({ contentVisibility: "auto", containIntrinsicSize: `auto ${height}px` }) as object

/** Gives the focus to a view that can be scrolled, so that the arrow keys scroll it. Not every browser does that by itself. */
const takeFocusWhileWide = (view: HTMLDivElement | null) => {
  if (view === null) return
  const observer = new ResizeObserver(() => {
    if (view.scrollWidth > view.clientWidth) view.tabIndex = 0
    else view.removeAttribute("tabindex")
  })
  observer.observe(view)
  return () => observer.disconnect()
}

export const Sideways: typeof Native.Sideways = ({ className = "", children }) => (
  <div ref={takeFocusWhileWide} className={`flex overflow-x-auto overscroll-x-contain ${className}`}>
    {children}
  </div>
)

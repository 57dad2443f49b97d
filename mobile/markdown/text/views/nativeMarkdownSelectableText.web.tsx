import type { CSSProperties } from "react"
import { runClasses } from "../look/runClasses"
import { headingMeasures } from "../look/runLook"
import type { RunStyle } from "../runs/markdownRun"
import { BrowserLink } from "./BrowserLink"
import { drawRun } from "./browserRuns"
import { lineSize } from "./elements"
import { linkGroups } from "./links"
import type * as Native from "./nativeMarkdownSelectableText"

const PLAIN: RunStyle = {}

/** Any part of a page can be selected, so this is no more than a paragraph. */
export const nativeMarkdownSelectableText: typeof Native.nativeMarkdownSelectableText = (
  { textStyle },
  { around = PLAIN, as: Element = "p", className = "", key, runs }
) => {
  const classes = around === PLAIN ? className : `${runClasses(around)} ${className}`
  const size = around.role === "heading" ? headingMeasures(textStyle, around.headingLevel) : undefined
  const words = linkGroups(runs).map((group, index) =>
    group[0].href === undefined ? (
      drawRun(group[0], index, around)
    ) : (
      <BrowserLink key={index} runs={group} around={around} />
    )
  )
  // A long text has hundreds of these, and each element costs.
  if (Element === "span" && classes === "") return words
  return (
    <Element
      key={key}
      className={classes || undefined}
      style={size && (lineSize(size.fontSize, size.lineHeight) as CSSProperties)}
    >
      {words}
    </Element>
  )
}

import type { Key, ReactNode } from "react"
import type { MarkdownNode } from "../parse/markdownNode"
import { type MarkdownTextContext, wordsOf } from "./markdownContext"
import { nativeMarkdownSelectableText } from "./nativeMarkdownSelectableText"

const ALIGNMENT = { left: "text-left", center: "text-center", right: "text-right" } as const
const HEADER = { bold: true } as const
const BODY = {}

interface DrawnCell {
  readonly cell: MarkdownNode
  readonly className?: string
  readonly key?: Key
}

/** The contents of a table's cell; in a browser, also the cell itself. */
export const drawCell = (
  text: MarkdownTextContext,
  { cell, className = "", ...place }: DrawnCell
): ReactNode => {
  const around = cell.isHeader ? HEADER : BODY
  return nativeMarkdownSelectableText(text, {
    ...place,
    as: cell.isHeader ? "th" : "td",
    className: `${ALIGNMENT[cell.align ?? "left"]} ${className}`,
    around,
    runs: wordsOf(cell, text, around)
  })
}

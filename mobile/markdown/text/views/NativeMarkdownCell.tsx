import type { MarkdownNode } from "../parse/markdownNode"
import { useMarkdownText, wordsOf } from "./markdownContext"
import { NativeMarkdownSelectableText } from "./NativeMarkdownSelectableText"

const ALIGNMENT = { left: "text-left", center: "text-center", right: "text-right" } as const
const HEADER = { bold: true } as const
const BODY = {}

interface NativeMarkdownCellProps {
  readonly cell: MarkdownNode
  readonly className?: string
}

/** What stands in a cell of a table, and to a browser the cell itself. */
export function NativeMarkdownCell({ cell, className = "" }: NativeMarkdownCellProps) {
  const text = useMarkdownText()
  const around = cell.isHeader ? HEADER : BODY
  return (
    <NativeMarkdownSelectableText
      as={cell.isHeader ? "th" : "td"}
      className={`${ALIGNMENT[cell.align ?? "left"]} ${className}`}
      around={around}
      runs={wordsOf(cell, text, around)}
    />
  )
}

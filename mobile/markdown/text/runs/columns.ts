import { childrenOf, type MarkdownNode, nodeTextContent } from "../parse/markdownNode"

/** The first rows decide how wide the columns are, so that a table that grows stays as it is. */
const DECIDING_ROWS = 5

/**
 * Matches a sum, a date or another number. It widens its column from any row, because half of it on the next line would be read
 * as another number. The total, for example, stands in the last row.
 */
const FIGURE = /^\D{0,4}\d[\d,.:/年月-]{0,20}\D{0,3}$/

/** Limits for a column's width, in letters. A longer text takes several lines. */
const WIDEST = 8
const NARROWEST = 1.5
/** The room beside a cell's text, with the line between columns. */
const PADDING = 26

export interface Column {
  readonly width: number
  /** How much of any room that is left goes to this column, compared with the others. */
  readonly share: number
}

/** The width of the longest line, in Chinese letters. Other letters are little more than half as wide. */
const lengthOf = (text: string) =>
  Math.max(
    ...text
      .split("\n")
      .map((line) => [...line].reduce((sum, letter) => sum + (letter > "\u2e7f" ? 1 : 0.62), 0))
  )

export const tableColumns = (table: MarkdownNode, fontSize: number): ReadonlyArray<Column> => {
  const rows = childrenOf(table)
  const head = rows[0]?.children ?? []
  const widest = head.map(() => NARROWEST)
  const endsRowsWithBar = head.length > 0 && head.at(-1)!.end < rows[0]!.end
  rows.forEach((row, index) =>
    childrenOf(row).forEach((cell, column) => {
      const text = nodeTextContent(cell)
      // Without the "|" behind it, the cell at the very end is still being written: "2027年3月19日" can become
      // "2027年3月19日前上诉", which is no figure.
      const isHalf = endsRowsWithBar && cell.end === table.end
      if (index >= DECIDING_ROWS && (isHalf || !FIGURE.test(text))) return
      widest[column] = Math.max(widest[column]!, lengthOf(text))
    })
  )
  return widest.map((wanted) => {
    const width = Math.min(WIDEST, wanted)
    return { width: PADDING + Math.ceil(width * fontSize), share: Math.round((wanted - width) * fontSize) }
  })
}

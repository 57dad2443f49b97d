import { childrenOf, type MarkdownNode, nodeTextContent } from "../parse/markdownNode"

/** The first rows decide how wide the columns are, so that a table that grows stays as it is. */
const DECIDING_ROWS = 5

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
  const rows = childrenOf(table).slice(0, DECIDING_ROWS).map(childrenOf)
  return (rows[0] ?? []).map((_, column) => {
    const texts = rows.flatMap((cells) => cells[column] ?? [])
    const wanted = Math.max(NARROWEST, ...texts.map((cell) => lengthOf(nodeTextContent(cell))))
    const width = Math.min(WIDEST, wanted)
    return { width: PADDING + Math.ceil(width * fontSize), share: Math.round((wanted - width) * fontSize) }
  })
}

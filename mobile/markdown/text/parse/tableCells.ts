const isBlank = (text: string | undefined) => text !== undefined && /^[ \t\n]*$/.test(text)

/** What stands between the strokes of a row. One behind a backslash is a letter, and those at both ends need not be there. */
const cellsOf = (row: string): ReadonlyArray<string> => {
  const cells = row.replace(/\\.|\|/g, (sign) => (sign === "|" ? "\n" : sign)).split("\n")
  if (isBlank(cells[0])) cells.shift()
  if (isBlank(cells.at(-1))) cells.pop()
  return cells.map((cell) => cell.trim().replaceAll("\\|", "|"))
}

/** "| 违约金 | 5%|10% |": where columns stand apart, this one is a letter too. */
const STROKE_IN_TEXT = /(?<=[^\s|\\])\|(?=[^\s|])/g

const cellsWithin = (row: string, most: number): ReadonlyArray<string> => {
  const cells = cellsOf(row)
  return cells.length > most && row.includes(" | ") ? cellsOf(row.replace(STROKE_IN_TEXT, "\\|")) : cells
}

export interface TableCells {
  /** The column of what is compared often has no name. Each cell would stand under the name of the one behind it. */
  readonly lacksFirstName: boolean
  /** A row that is too short has one empty cell for all that it lacks. */
  readonly rows: ReadonlyArray<ReadonlyArray<string>>
}

/** The rows below the head of a table, which names so many columns. */
export const tableCells = (below: string, names: number): TableCells => {
  const lines = isBlank(below) ? [] : below.replace(/\n[ \t]*$/, "").split("\n")
  const rows = lines.map((line) => cellsWithin(line, names))
  const lacksFirstName =
    rows.length > 0 &&
    rows.every(
      ({ [0]: first, length }, index) =>
        first !== "" &&
        // The last row may still be on its way.
        (length === names + 1 || (length <= names && index > 0 && index === rows.length - 1))
    )
  const columns = lacksFirstName ? names + 1 : names
  return {
    lacksFirstName,
    rows: rows.map((cells) =>
      cells.length < columns
        ? [...cells, ""]
        : // What stands behind a stroke too many belongs to the last column.
          [...cells.slice(0, columns - 1), cells.slice(columns - 1).join(" | ")]
    )
  }
}

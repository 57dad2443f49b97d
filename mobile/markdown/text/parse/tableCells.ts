const isBlank = (text: string | undefined) => text !== undefined && /^[ \t\n]*$/.test(text)

/** The cells between the "|" of a row. A "|" behind a backslash is a letter, and those at both ends may be missing. */
const cellsOf = (row: string): ReadonlyArray<string> => {
  const cells = row.replace(/\\.|\|/g, (sign) => (sign === "|" ? "\n" : sign)).split("\n")
  if (isBlank(cells[0])) cells.shift()
  if (isBlank(cells.at(-1))) cells.pop()
  return cells.map((cell) => cell.trim().replaceAll("\\|", "|"))
}

/** In "| 违约金 | 5%|10% |", the "|" without spaces around it is a letter too, as the others have them. */
const STROKE_IN_TEXT = /(?<=[^\s|\\])\|(?=[^\s|])/g

const cellsWithin = (row: string, most: number): ReadonlyArray<string> => {
  const cells = cellsOf(row)
  return cells.length > most && row.includes(" | ") ? cellsOf(row.replace(STROKE_IN_TEXT, "\\|")) : cells
}

export interface TableCells {
  /** True if the head doesn't name the first column, as agents often write it. Each cell would stand under the wrong name. */
  readonly lacksFirstName: boolean
  /** The cells of each row. A row that is too short has one empty cell for all that are missing. */
  readonly rows: ReadonlyArray<ReadonlyArray<string>>
}

/** Reads the rows below a table's head, which names `names` columns. */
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
        : // Text behind a "|" too many belongs to the last column.
          [...cells.slice(0, columns - 1), cells.slice(columns - 1).join(" | ")]
    )
  }
}

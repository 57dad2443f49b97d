import type { JsonObject } from "@quarnix/shared/jsonFields"
import { type BlockRules, bold, escapeInline, fromJson } from "../blockRules"
import { items, record, text, words } from "../fields"
import { RICH_BLOCK_MAX_COLUMNS } from "../limits"
import { type ItemTone, itemTone, TONE_SUFFIX } from "../tones"

export interface MatrixBlock {
  readonly kind: "matrix"
  /** The columns' names, of which at least one is not empty. */
  readonly columns: ReadonlyArray<string>
  readonly rows: ReadonlyArray<{
    /** One cell for each column. */
    readonly cells: ReadonlyArray<string>
    readonly tone: ItemTone
  }>
}

/** Agents also write a row as its cells alone, or each cell under its column's name. */
const cellsOf = (row: JsonObject, columns: ReadonlyArray<string>): ReadonlyArray<string> => {
  const { cells = row } = row
  const fields = record(cells)
  const given = fields === null ? cells : columns.map((column) => fields[column])
  return Array.isArray(given) ? given.map((cell) => text(cell) ?? "") : []
}

export const matrix: BlockRules<MatrixBlock> = {
  parse: fromJson((body) => {
    if (!Array.isArray(body.columns)) return null
    const named = body.columns.map(words)
    if (named.every((column) => column === "")) return null
    const rows = items(body.rows, ["cells"], (row) => {
      const cells = cellsOf(row, named)
      return cells.length === 0 ? null : { cells, tone: itemTone(row.tone) }
    })
    if (rows === null) return null
    // Agents often leave out the name of the first column. Without an empty one, each cell would stand under the next column's
    // name.
    const lacksFirst = rows.every(({ cells }) => cells.length === named.length + 1 && cells[0] !== "")
    const names = lacksFirst ? ["", ...named] : named
    const width = Math.min(
      // The agent has not counted the column that it gave no name.
      RICH_BLOCK_MAX_COLUMNS + Number(lacksFirst),
      Math.max(names.length, ...rows.map(({ cells }) => cells.length))
    )
    const filled = (texts: ReadonlyArray<string>) =>
      Array.from({ length: width }, (_, column) => texts[column] ?? "")
    return {
      kind: "matrix",
      columns: filled(names),
      rows: rows.map(({ cells, tone }) => ({ cells: filled(cells), tone }))
    }
  }),
  flatText: ({ columns, rows }) =>
    rows
      .map(({ cells: [first, ...others], tone }) =>
        [
          bold(first || "第 1 列") + TONE_SUFFIX[tone],
          ...others.flatMap((cell, index) => {
            const column = escapeInline(columns[index + 1]!) || `第 ${index + 2} 列`
            return cell === "" ? [] : [`- ${column}：${escapeInline(cell)}`]
          })
        ].join("\n")
      )
      .join("\n\n")
}

export interface MatrixRowSection {
  readonly heading: string
  readonly tone: ItemTone
  readonly fields: ReadonlyArray<{ readonly label: string; readonly value: string }>
}

/** A phone has no room for the columns side by side: each row stands on its own, and its cells name their columns. */
export const matrixRowSections = ({ columns, rows }: MatrixBlock): ReadonlyArray<MatrixRowSection> =>
  rows.map(({ cells: [first, ...others], tone }, row) => ({
    heading: first || `第 ${row + 1} 行`,
    tone,
    fields: others.flatMap((value, index) =>
      value === "" ? [] : [{ label: columns[index + 1] || `第 ${index + 2} 列`, value }]
    )
  }))

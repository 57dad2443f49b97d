import { type BlockRules, bold, escapeInline, fromJson } from "../blockRules"
import { items, plain } from "../fields"
import { RICH_BLOCK_MAX_COLUMNS } from "../limits"
import { type ItemTone, itemTone, TONE_SUFFIX } from "../tones"

export interface MatrixBlock {
  readonly kind: "matrix"
  /** One at least is not empty. */
  readonly columns: ReadonlyArray<string>
  readonly rows: ReadonlyArray<{
    /** As many as there are columns. */
    readonly cells: ReadonlyArray<string>
    readonly tone: ItemTone
  }>
}

export const matrix: BlockRules<MatrixBlock> = {
  parse: fromJson((body) => {
    if (!Array.isArray(body.columns)) return null
    const columns = body.columns.slice(0, RICH_BLOCK_MAX_COLUMNS).map(plain)
    if (columns.every((column) => column === "")) return null
    const rows = items(body.rows, ({ cells, tone }) =>
      Array.isArray(cells) && cells.length > 0
        ? { cells: columns.map((_, index) => plain(cells[index])), tone: itemTone(tone) }
        : null
    )
    return rows && { kind: "matrix", columns, rows }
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

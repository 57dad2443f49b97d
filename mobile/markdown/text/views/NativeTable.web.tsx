import { memo } from "react"
import { childrenOf, type MarkdownNode } from "../parse/markdownNode"
import type { Column } from "../runs/columns"
import { drawCell } from "./drawCell"
import { Box, Sideways, skippedWhenFar } from "./elements"
import { GROUP_SIZE, inGroups, isSameGroup } from "./groups"
import { useMarkdownText } from "./markdownContext"
import type * as Native from "./NativeTable"
import { useTableColumns } from "./useTableColumns"

const Row = memo(function Row({ row }: { readonly row: MarkdownNode }) {
  const text = useMarkdownText()
  const cells = childrenOf(row)
  return (
    <tr className={cells[0]?.isHeader ? "bg-(--md-tint)" : "border-t border-(--md-line)"}>
      {cells.map((cell, column) =>
        drawCell(text, {
          key: column,
          cell,
          className: column === 0 ? "px-3 py-2 align-top" : "border-l border-(--md-line) px-3 py-2 align-top"
        })
      )}
    </tr>
  )
})

const ROW_HEIGHT = 60

const sum = (numbers: ReadonlyArray<number>) => numbers.reduce((total, number) => total + number, 0)

interface RowsProps {
  readonly rows: ReadonlyArray<MarkdownNode>
  readonly columns: ReadonlyArray<Column>
}

/**
 * Some rows of a table that may be long. They are a `<table>` of their own: so they are copied into documents as one, and rows
 * that are added below do not lay them out again. With fixed columns nobody sees where one ends.
 */
const Rows = memo(function Rows({ columns, rows }: RowsProps) {
  // Below one long row, each group of short rows would have all the columns of the long one. Two empty ones take their room.
  const used = Math.max(...rows.map((row) => childrenOf(row).length))
  const unused = columns.slice(used)
  const unusedWidth = sum(unused.map(({ share, width }) => (share > 0 ? 0 : width)))
  const growing = unused.filter(({ share }) => share > 0).length
  return (
    <Box style={rows.length === GROUP_SIZE ? skippedWhenFar(rows.length * ROW_HEIGHT) : undefined}>
      <table className="w-full table-fixed border-collapse">
        <colgroup>
          {columns.slice(0, used).map(({ share, width }, column) => (
            <col key={column} style={share > 0 ? undefined : { width }} />
          ))}
          {unusedWidth > 0 && <col style={{ width: unusedWidth }} />}
          {growing > 0 && <col span={growing} />}
        </colgroup>
        <tbody>
          {rows.map((row) => (
            <Row key={row.beg} row={row} />
          ))}
        </tbody>
      </table>
    </Box>
  )
}, isSameGroup)

const BORDERS = 2

export const NativeTable: typeof Native.NativeTable = ({ className, table }) => {
  const columns = useTableColumns(table)
  const width = BORDERS + sum(columns.map((column) => column.width))
  return (
    <Sideways className={className}>
      <div
        className="grow overflow-hidden rounded-xl border border-(--md-line)"
        style={{ minWidth: width, maxWidth: width + sum(columns.map(({ share }) => share)) }}
      >
        {inGroups(childrenOf(table)).map((rows, index) => (
          <Rows key={index} rows={rows} columns={columns} />
        ))}
      </div>
    </Sideways>
  )
}

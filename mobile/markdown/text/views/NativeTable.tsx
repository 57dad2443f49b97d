import { memo } from "react"
import { View } from "react-native"
import { childrenOf, type MarkdownNode } from "../parse/markdownNode"
import type { Column } from "../runs/columns"
import { drawCell } from "./drawCell"
import { Sideways } from "./elements"
import { useMarkdownText } from "./markdownContext"
import { COLUMNS_AT_FIRST, ROWS_AT_FIRST, useHasAll } from "./useHasAll"
import { useTableColumns } from "./useTableColumns"

interface RowProps {
  readonly row: MarkdownNode
  /** The columns to draw. Further cells of the row are left out. */
  readonly columns: ReadonlyArray<Column>
}

const Row = memo(function Row({ columns, row }: RowProps) {
  const text = useMarkdownText()
  const { codeBackgroundColor, dividerColor } = text.textStyle
  const cells = childrenOf(row)
  const isHeader = cells[0]?.isHeader === true
  return (
    <View
      className={isHeader ? "flex-row" : "flex-row border-t"}
      style={isHeader ? { backgroundColor: codeBackgroundColor } : { borderColor: dividerColor }}
    >
      {cells.slice(0, columns.length).map((cell, column) => (
        <View
          key={column}
          className={column === 0 ? "px-3 py-2" : "border-l px-3 py-2"}
          style={{ borderColor: dividerColor, width: columns[column]!.width }}
        >
          {drawCell(text, { cell })}
        </View>
      ))}
    </View>
  )
})

export interface NativeTableProps {
  readonly table: MarkdownNode
  readonly className: string
}

export function NativeTable({ className, table }: NativeTableProps) {
  const { dividerColor } = useMarkdownText().textStyle
  const all = useTableColumns(table)
  const rows = childrenOf(table)
  const hasAll = useHasAll(rows.reduce((cells, row) => cells + childrenOf(row).length, 0))
  const columns = hasAll ? all : all.slice(0, COLUMNS_AT_FIRST)
  return (
    <Sideways className={className}>
      <View className="overflow-hidden rounded-xl border" style={{ borderColor: dividerColor }}>
        {(hasAll ? rows : rows.slice(0, ROWS_AT_FIRST)).map((row) => (
          <Row key={row.beg} row={row} columns={columns} />
        ))}
      </View>
    </Sideways>
  )
}

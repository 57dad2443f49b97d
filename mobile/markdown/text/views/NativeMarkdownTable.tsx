import { memo } from "react"
import { View } from "react-native"
import { childrenOf, type MarkdownNode } from "../parse/markdownNode"
import type { Column } from "../runs/columns"
import { drawCell } from "./drawCell"
import { Sideways } from "./elements"
import { useMarkdownText } from "./markdownContext"
import { useTableColumns } from "./useTableColumns"

interface RowProps {
  readonly row: MarkdownNode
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
      {cells.map((cell, column) => (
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

export interface NativeMarkdownTableProps {
  readonly table: MarkdownNode
  readonly className: string
}

export function NativeMarkdownTable({ className, table }: NativeMarkdownTableProps) {
  const { dividerColor } = useMarkdownText().textStyle
  const columns = useTableColumns(table)
  return (
    <Sideways className={className}>
      <View className="overflow-hidden rounded-xl border" style={{ borderColor: dividerColor }}>
        {childrenOf(table).map((row) => (
          <Row key={row.beg} row={row} columns={columns} />
        ))}
      </View>
    </Sideways>
  )
}

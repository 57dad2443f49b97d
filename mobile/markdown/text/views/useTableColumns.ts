import { useState } from "react"
import type { MarkdownNode } from "../parse/markdownNode"
import { type Column, tableColumns } from "../runs/columns"
import { useMarkdownText } from "./markdownContext"

const areSame = (a: ReadonlyArray<Column>, b: ReadonlyArray<Column>) =>
  a.length === b.length &&
  a.every(({ share, width }, index) => share === b[index]!.share && width === b[index]!.width)

/** The same columns stay the same object while the table grows: another one would draw every row anew. */
export const useTableColumns = (table: MarkdownNode): ReadonlyArray<Column> => {
  const found = tableColumns(table, useMarkdownText().textStyle.fontSize)
  const [columns, setColumns] = useState(found)
  if (!areSame(columns, found)) setColumns(found)
  return columns
}

import type { ListRow } from "./scene"

/** Appends a row. Its number is above all others, so that no row on screen takes another's place. */
export const addRow = <Row extends ListRow>(rows: ReadonlyArray<Row>, blank: Omit<Row, "id">): Array<Row> => [
  ...rows,
  { ...blank, id: Math.max(0, ...rows.map((row) => row.id)) + 1 } as Row
]

export const updateRow = <Row extends ListRow>(
  rows: ReadonlyArray<Row>,
  id: number,
  patch: Partial<Omit<Row, "id">>
): Array<Row> => rows.map((row) => (row.id === id ? { ...row, ...patch } : row))

export const removeRow = <Row extends ListRow>(rows: ReadonlyArray<Row>, id: number): Array<Row> =>
  rows.filter((row) => row.id !== id)

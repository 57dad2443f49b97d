/** Leaves out rows whose key has come before. Gives the same list if there are none. */
export const rowsOnce = <Item>(
  rows: ReadonlyArray<Item>,
  keyOf: (item: Item, index: number) => string
): ReadonlyArray<Item> => {
  const keys = new Set(rows.map(keyOf))
  return keys.size === rows.length ? rows : rows.filter((row, index) => keys.delete(keyOf(row, index)))
}

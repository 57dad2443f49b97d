import type { CardBody, CardRow, ReceiptTile } from "./cardView"

const NONE: CardBody = { type: "none" }

/** A labelled row, or none if there is nothing to show. */
export const row = (
  label: string,
  value: string,
  more: Pick<CardRow, "detail" | "struck"> = {}
): ReadonlyArray<CardRow> => (label === "" || value === "" ? [] : [{ label, value, ...more }])

export const rowsBody = (rows: ReadonlyArray<CardRow>): CardBody =>
  rows.length === 0 ? NONE : { type: "rows", rows }

export const quoteBody = (text: string): CardBody => (text === "" ? NONE : { type: "quote", text })

const FIRST_ENTRIES = 3

/** The first few entries of a long list stand on the card; all others can be opened. */
export const listBody = (
  before: ReadonlyArray<CardRow>,
  entries: ReadonlyArray<ReadonlyArray<CardRow>>,
  unit: string
): CardBody => {
  const rows = [...before, ...entries.slice(0, FIRST_ENTRIES).flat()]
  const more = entries.length - FIRST_ENTRIES
  if (more <= 0) return rowsBody(rows)
  const summary = { label: "其余", value: `另外还有 ${more} ${unit}` }
  return { type: "rows", rows, rest: { summary, rows: entries.slice(FIRST_ENTRIES).flat() } }
}

export const DONE_MARK = "✓"

export const doneTile = (unit: string, tone: ReceiptTile["tone"]): ReceiptTile => ({
  unit,
  value: DONE_MARK,
  tone
})

export const countTile = (unit: string, count: number, tone: ReceiptTile["tone"]): ReceiptTile => ({
  unit,
  value: count === 0 ? DONE_MARK : `${count}`,
  tone
})

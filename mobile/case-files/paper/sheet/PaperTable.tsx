import { View } from "react-native"
import { ROWS_AT_FIRST, useHasAll } from "../../../markdown/text/views/useHasAll"
import type { PaperBlock, PaperTableRow } from "../paperBlock"
import { cellKey, type PaperRanges } from "../paperMatches"
import { runsText } from "../paperRuns"
import { paperText, type Placed } from "./paperElements"
import { usePaperLook } from "./paperLook"
import { paperWords } from "./paperWords"

const LINE = { borderColor: "#9a9a9a", borderStyle: "solid" } as const
const THIN = 0.75

const [SHORTEST, LONGEST, MARGIN] = [2, 14, 1.5]

/** A column is as wide as its longest text, but no wider than `LONGEST` characters and no narrower than `SHORTEST`. */
const columnWeights = (rows: ReadonlyArray<PaperTableRow>): ReadonlyArray<number> => {
  const lengths: Array<number> = []
  for (const { cells } of rows) {
    for (const [column, runs] of cells.entries()) {
      lengths[column] = Math.max(lengths[column] ?? SHORTEST, Array.from(runsText(runs)).length)
    }
  }
  return lengths.map((length) => Math.min(length, LONGEST) + MARGIN)
}

const sum = (numbers: ReadonlyArray<number>) => numbers.reduce((total, number) => total + number, 0)

const PADDING = 5

interface PaperTableProps {
  readonly table: Extract<PaperBlock, { readonly kind: "table" }>
  readonly ranges: PaperRanges
  readonly onPlaced: (key: string, area: Placed | null) => void
}

export function PaperTable({ onPlaced, ranges, table: { key, rows } }: PaperTableProps) {
  const look = usePaperLook()
  const hasAll = useHasAll(sum(rows.map(({ cells }) => cells.length)))
  const weights = columnWeights(rows)
  return (
    <View style={{ ...LINE, marginVertical: 6, borderTopWidth: THIN, borderLeftWidth: THIN }}>
      {(hasAll ? rows : rows.slice(0, ROWS_AT_FIRST)).map(({ cells, header }, row) => (
        <View key={row} style={{ flexDirection: "row" }}>
          {cells.map((runs, column) => {
            // In a row with too few cells, the last one also takes the columns that are left.
            const covered = weights.slice(column, column + 1 < cells.length ? column + 1 : undefined)
            const ownKey = cellKey(key, row, column)
            return (
              <View
                key={column}
                // A search scrolls to this cell.
                ref={ranges.has(ownKey) ? (place) => onPlaced(ownKey, place as Placed | null) : undefined}
                style={{
                  ...LINE,
                  flexGrow: sum(covered),
                  flexShrink: 1,
                  flexBasis: covered.length * (2 * PADDING + THIN),
                  minWidth: 0,
                  borderRightWidth: THIN,
                  borderBottomWidth: THIN,
                  paddingHorizontal: PADDING,
                  paddingVertical: 3
                }}
              >
                {paperText(look, {
                  role: header ? "headCell" : "cell",
                  children: paperWords(runs, ownKey, ranges, look)
                })}
              </View>
            )
          })}
        </View>
      ))}
    </View>
  )
}

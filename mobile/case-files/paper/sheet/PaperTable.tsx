import { View } from "react-native"
import type { PaperBlock, PaperTableRow } from "../paperBlock"
import { cellKey, type PaperRanges } from "../paperMatches"
import { runsText } from "../paperRuns"
import { paperText } from "./paperElements"
import { usePaperLook } from "./paperLook"
import { paperWords } from "./paperWords"

const LINE = { borderColor: "#9a9a9a", borderStyle: "solid" } as const
const THIN = 0.75

const [SHORTEST, LONGEST, MARGIN] = [2, 14, 1.5]

/** A column is as wide as its longest text wants, within measure. */
const columnWeights = (rows: ReadonlyArray<PaperTableRow>): ReadonlyArray<number> => {
  const columns = Math.max(0, ...rows.map(({ cells }) => cells.length))
  return Array.from({ length: columns }, (_, column) => {
    const lengths = rows.map(({ cells }) => Array.from(runsText(cells[column] ?? [])).length)
    return Math.min(Math.max(SHORTEST, ...lengths), LONGEST) + MARGIN
  })
}

interface PaperTableProps {
  readonly table: Extract<PaperBlock, { readonly kind: "table" }>
  readonly ranges: PaperRanges
}

export function PaperTable({ ranges, table: { key, rows } }: PaperTableProps) {
  const look = usePaperLook()
  const weights = columnWeights(rows)
  return (
    <View style={{ ...LINE, marginVertical: 6, borderTopWidth: THIN, borderLeftWidth: THIN }}>
      {rows.map(({ cells, header }, row) => (
        <View key={row} style={{ flexDirection: "row" }}>
          {weights.map((weight, column) => (
            <View
              key={column}
              style={{
                ...LINE,
                flexGrow: weight,
                flexShrink: 1,
                flexBasis: 0,
                minWidth: 0,
                borderRightWidth: THIN,
                borderBottomWidth: THIN,
                paddingHorizontal: 5,
                paddingVertical: 3
              }}
            >
              {paperText(look, {
                role: header ? "headCell" : "cell",
                children: paperWords(cells[column] ?? [], cellKey(key, row, column), ranges, look)
              })}
            </View>
          ))}
        </View>
      ))}
    </View>
  )
}

import type { ReactNode } from "react"
import type { TextStyle } from "react-native"
import type { PaperRuns } from "../paperBlock"
import { type MarkedRun, markRuns, type PaperRanges } from "../paperMatches"
import { paperSpan } from "./paperElements"
import type { PaperLook } from "./paperLook"

const MARKS = { current: "rgba(37, 99, 235, 0.42)", match: "rgba(37, 99, 235, 0.18)" }

const styleOf = ({ bold, code, italic, mark, strike }: MarkedRun, { semibold }: PaperLook): TextStyle => ({
  ...(bold && semibold),
  ...(italic && { fontStyle: "italic" }),
  ...(strike && { textDecorationLine: "line-through" }),
  ...(code && { fontFamily: "monospace" }),
  ...(mark && { backgroundColor: MARKS[mark] })
})

/** The words of a block or cell, with what a search has found in them. */
export const paperWords = (
  runs: PaperRuns,
  segmentKey: string,
  ranges: PaperRanges,
  look: PaperLook
): ReactNode => {
  const found = ranges.get(segmentKey)
  const shown: ReadonlyArray<MarkedRun> = found === undefined ? runs : markRuns(runs, found)
  return shown.map((run, index) => {
    const isPlain = !(run.bold || run.code || run.italic || run.strike || run.mark)
    return isPlain ? run.text : paperSpan(index, styleOf(run, look), run.text)
  })
}

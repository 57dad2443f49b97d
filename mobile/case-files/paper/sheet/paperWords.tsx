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

/**
 * The words of a block or cell, with search hits marked. `lead` comes before them and is never searched: an indent or the
 * number of an item. It is one piece with the first words, because more pieces make a long pleading slow.
 */
export const paperWords = (
  runs: PaperRuns,
  segmentKey: string,
  ranges: PaperRanges,
  look: PaperLook,
  lead = ""
): ReadonlyArray<ReactNode> => {
  const found = ranges.get(segmentKey)
  const shown: ReadonlyArray<MarkedRun> = found === undefined ? runs : markRuns(runs, found)
  const words: Array<ReactNode> = []
  let before = lead
  for (const [index, run] of shown.entries()) {
    if (run.bold || run.code || run.italic || run.strike || run.mark) {
      if (before !== "") words.push(before)
      words.push(paperSpan(index, styleOf(run, look), run.text))
    } else words.push(before + run.text)
    before = ""
  }
  if (before !== "") words.push(before)
  return words
}

import type { TextStyle } from "react-native"
import type { PaperRuns } from "../paperBlock"
import { type MarkedRun, markRuns, type PaperRanges } from "../paperMatches"
import { PaperSpan } from "./paperElements"
import { type PaperLook, usePaperLook } from "./paperLook"

const MARKS = { current: "rgba(37, 99, 235, 0.42)", match: "rgba(37, 99, 235, 0.18)" }

const styleOf = ({ bold, code, italic, mark, strike }: MarkedRun, { semibold }: PaperLook): TextStyle => ({
  ...(bold && semibold),
  ...(italic && { fontStyle: "italic" }),
  ...(strike && { textDecorationLine: "line-through" }),
  ...(code && { fontFamily: "monospace" }),
  ...(mark && { backgroundColor: MARKS[mark] })
})

interface PaperWordsProps {
  readonly runs: PaperRuns
  readonly segmentKey: string
  readonly ranges: PaperRanges
}

/** The words of a block or cell, with what a search has found in them. */
export function PaperWords({ ranges, runs, segmentKey }: PaperWordsProps) {
  const look = usePaperLook()
  const found = ranges.get(segmentKey)
  const shown: ReadonlyArray<MarkedRun> = found === undefined ? runs : markRuns(runs, found)
  return shown.map((run, index) => {
    const isPlain = !(run.bold || run.code || run.italic || run.strike || run.mark)
    return isPlain ? (
      run.text
    ) : (
      <PaperSpan key={index} style={styleOf(run, look)}>
        {run.text}
      </PaperSpan>
    )
  })
}

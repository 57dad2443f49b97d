import { plainWidth } from "@quarnix/shared/textFinder"
import type { PaperBlock, PaperRun, PaperRuns } from "./paperBlock"
import { runsText } from "./paperRuns"

/** A stretch of text that a search looks through: a block, or a cell of a table. */
interface PaperSegment {
  readonly key: string
  readonly blockKey: string
  readonly text: string
}

interface PaperRange {
  readonly start: number
  /** The position behind the last character. */
  readonly end: number
  /** True for the one hit that the reader is taken to. */
  readonly current: boolean
}

export interface PaperMatch extends Omit<PaperRange, "current"> {
  readonly segmentKey: string
  readonly blockKey: string
  /** How much of the segment stands before the hit, from 0 to 1. */
  readonly part: number
}

/** The hits of each segment that has any, in their order. */
export type PaperRanges = ReadonlyMap<string, ReadonlyArray<PaperRange>>

export interface MarkedRun extends PaperRun {
  readonly mark?: "match" | "current"
}

export const cellKey = (tableKey: string, row: number, cell: number): string => `${tableKey}:${row}:${cell}`

/** Lowercases without changing the length: "İ" stays as it is, or all hits behind it would be marked one place too far. */
const folded = (written: string): string => {
  const text = plainWidth(written)
  const lower = text.toLowerCase()
  if (lower.length === text.length) return lower
  return text.replace(/[^]/g, (unit) => (unit.toLowerCase().length === 1 ? unit.toLowerCase() : unit))
}

const segment = (key: string, blockKey: string, runs: PaperRuns): PaperSegment => ({
  key,
  blockKey,
  text: folded(runsText(runs))
})

/** All that can be found, in the order in which it is read. */
export const paperSegments = (blocks: ReadonlyArray<PaperBlock>): ReadonlyArray<PaperSegment> =>
  blocks.flatMap((block) => {
    if (block.kind === "rule") return []
    if (block.kind !== "table") return [segment(block.key, block.key, block.runs)]
    return block.rows.flatMap(({ cells }, row) =>
      cells.map((runs, cell) => segment(cellKey(block.key, row, cell), block.key, runs))
    )
  })

export const paperMatches = (
  segments: ReadonlyArray<PaperSegment>,
  query: string
): ReadonlyArray<PaperMatch> => {
  const wanted = folded(query.trim())
  if (wanted === "") return []
  return segments.flatMap(({ blockKey, key, text }) => {
    const found: Array<PaperMatch> = []
    for (
      let start = text.indexOf(wanted);
      start !== -1;
      start = text.indexOf(wanted, start + wanted.length)
    ) {
      found.push({ segmentKey: key, blockKey, start, end: start + wanted.length, part: start / text.length })
    }
    return found
  })
}

export const paperRanges = (matches: ReadonlyArray<PaperMatch>, currentIndex: number): PaperRanges => {
  const ranges = new Map<string, Array<PaperRange>>()
  for (const [index, { end, segmentKey, start }] of matches.entries()) {
    const own = ranges.get(segmentKey) ?? []
    own.push({ start, end, current: index === currentIndex })
    ranges.set(segmentKey, own)
  }
  return ranges
}

/** Cuts the runs of a segment where its hits begin and end. */
export const markRuns = (runs: PaperRuns, ranges: ReadonlyArray<PaperRange>): ReadonlyArray<MarkedRun> => {
  let runStart = 0
  /** The first hit that isn't marked to its end. */
  let next = 0
  return runs.flatMap((run) => {
    const pieces: Array<MarkedRun> = []
    const runEnd = runStart + run.text.length
    let cursor = runStart
    const take = (end: number, mark?: "match" | "current") => {
      const text = run.text.slice(cursor - runStart, end - runStart)
      if (text !== "") pieces.push(mark === undefined ? { ...run, text } : { ...run, text, mark })
      cursor = end
    }
    for (; next < ranges.length && ranges[next]!.start < runEnd; next++) {
      const { current, end, start } = ranges[next]!
      take(Math.max(start, cursor))
      take(Math.min(end, runEnd), current ? "current" : "match")
      if (end > runEnd) break
    }
    take(runEnd)
    runStart = runEnd
    return pieces
  })
}

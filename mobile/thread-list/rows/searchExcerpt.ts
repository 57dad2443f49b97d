import { plainWidth } from "@quarnix/shared/textFinder"

/** Lower case for A to Z only: other letters may change their length, and then no place in the text would fit. */
const folded = (text: string) => plainWidth(text).replaceAll(/[A-Z]/g, (letter) => letter.toLowerCase())

interface ExcerptSegment {
  readonly text: string
  readonly highlighted: boolean
  /** Where it begins in the snippet. */
  readonly start: number
}

/** The snippet, cut where the words stand that were searched for. */
export const searchExcerpt = (snippet: string, query: string): ReadonlyArray<ExcerptSegment> => {
  const [text, wanted] = [folded(snippet), folded(query.trim())]
  const segments: Array<ExcerptSegment> = []
  const add = (start: number, end: number, highlighted: boolean) => {
    if (end > start) segments.push({ text: snippet.slice(start, end), highlighted, start })
  }
  let from = 0
  for (let at = wanted === "" ? -1 : text.indexOf(wanted); at !== -1; at = text.indexOf(wanted, from)) {
    add(from, at, false)
    from = at + wanted.length
    add(at, from, true)
  }
  add(from, snippet.length, false)
  return segments
}

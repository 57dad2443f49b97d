import { plainWidth } from "@quarnix/shared/textFinder"
import { plainLine } from "../../theme/text/plainLine"

// A computer searches messages as they were written, with the sources of their cards, and cuts a piece out anywhere.

const QUOTE_LINK =
  /\[Assistant quote\]\(orvel-citation:[^\s)]*\)?|^(?=[!-'*-~]*(?:%[\dA-F]{2}|&suffix=))[!-'*-~]*\)/g
const DRAWN =
  /<\/?(?:svg|g|defs|marker|path|rect|circle|ellipse|line|polyline|polygon|text|tspan)\b[^<>]*(?:>|$)|^[^<>]*="[^<>]*>/g

const IS_CARD = /"\s*(?::\s*["[{\d]|,\s*")/
const FOR_PROGRAMS = /"?\b(?:id|key|kind|level|tone|type)"\s*:\s*"[\w-]*"?/g
const FIELD_NAME = /"?\b[a-z]\w*"\s*:/gi
const BETWEEN_WORDS = /[\s,]*["{}[\]][\s,"{}[\]]*/g

/** The words of a snippet, as they are read in the conversation. */
export const readableSnippet = (snippet: string): string => {
  const text = snippet
    .replace(/```[\w:]*/g, " ")
    .replace(QUOTE_LINK, " ")
    .replace(DRAWN, " ")
  const words = IS_CARD.test(text)
    ? text
        .replace(/\\[n"]/g, " ")
        .replace(FOR_PROGRAMS, "")
        .replace(FIELD_NAME, "")
        .replace(BETWEEN_WORDS, " ")
    : text
  return plainLine(words)
}

/** Lower case for A to Z only: other letters may change their length, and then no place in the text would fit. */
const folded = (text: string) => plainWidth(text).replaceAll(/[A-Z]/g, (letter) => letter.toLowerCase())

/** The most letters before the word that was searched for. On a narrow phone, there is still room for that word. */
const MOST_BEFORE = 8

/** The snippet from shortly before the word that was searched for. It gets a single line, whose end is cut off. */
export const fromFirstFind = (snippet: string, query: string): string => {
  const start = folded(snippet).indexOf(folded(query.trim())) - MOST_BEFORE
  return start > 0 ? `…${snippet.slice(start).replace(/^[\udc00-\udfff\s]+/, "")}` : snippet
}

interface ExcerptSegment {
  readonly text: string
  readonly highlighted: boolean
  /** Where the segment begins in the snippet. */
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

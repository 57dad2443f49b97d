import { readableStretches, type Replacement, withReplacements } from "../../../theme/text/readableText"

// An answer points at what it rests on with "[1]". There the reader presses to see the source.

const CITATION_HREF_PREFIX = "veskora-cite://"

/** The number of the citation that a link stands for. Null for every other link. */
export const parseCitationHref = (href: string): number | null => {
  const number = href.startsWith(CITATION_HREF_PREFIX) ? href.slice(CITATION_HREF_PREFIX.length) : ""
  return /^[1-9]\d*$/.test(number) ? Number(number) : null
}

const MOST_CIRCLED = 20
const FIRST_CIRCLED = 0x2460

const citationBadgeText = (number: number): string =>
  number <= MOST_CIRCLED ? String.fromCodePoint(FIRST_CIRCLED + number - 1) : `[${number}]`

/** A marker such as "[1]", which is not the name of a picture, or part of a link such as "[1][2]". */
const MARKER = /(?<![\]!\\`])\[(\d+)\](?![([:])/g

/** Makes links of the markers for which the message has a citation. */
export const linkCitationMarkers = (markdown: string, cited: ReadonlySet<number>): string => {
  if (cited.size === 0 || !/\[\d+\]/.test(markdown)) return markdown
  const links: Array<Replacement> = []
  for (const { end, start } of readableStretches(markdown)) {
    for (const { 0: marker, 1: digits, index } of markdown.slice(start, end).matchAll(MARKER)) {
      const number = Number(digits)
      const at = start + index
      // The character behind the marker may belong to the next stretch.
      if (!cited.has(number) || markdown[at + marker.length] === "[") continue
      const badge = citationBadgeText(number).replace(/[[\]]/g, "\\$&")
      links.push({
        start: at,
        end: at + marker.length,
        text: `[${badge}](${CITATION_HREF_PREFIX}${number})`
      })
    }
  }
  return withReplacements(markdown, links)
}

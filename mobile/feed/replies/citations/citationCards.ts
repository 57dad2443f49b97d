import type { VeskoraMessageCitation } from "@quarnix/contracts/orchestration/messageMeta"
import { isFilled } from "@quarnix/shared/jsonFields"
import { fileBasename } from "../../../markdown/links/filePaths"

export interface CitationCardEntry {
  /** Its place among the citations of the message, from 0. */
  readonly index: number
  /** By which the answer names it: "[3]". */
  readonly number: number
  /** From 1, among all that is cited of the same source. */
  readonly placeInSource: number
  readonly citation: VeskoraMessageCitation
}

/** All that a message cites of one source. */
export interface CitationCardGroup {
  readonly sourceId: string
  readonly label: string
  readonly kind: VeskoraMessageCitation["kind"]
  /** Where the source lies on the computer. */
  readonly path: string | undefined
  /** Of a page. */
  readonly url: string | undefined
  readonly entries: ReadonlyArray<CitationCardEntry>
}

const NUMBER = /^\s*\[?0*([1-9]\d*)\]?\s*(?=#|$)/

/** An answer may leave out some of its sources, or name them in another order. Those without a number have that of their place. */
const numbered = (citations: ReadonlyArray<VeskoraMessageCitation>) => {
  const own = citations.map(({ marker }) => Number(NUMBER.exec(marker)?.[1] ?? Number.NaN))
  const taken = new Set(own)
  return citations.map((citation, index) => {
    let number = own[index]!
    if (Number.isNaN(number)) {
      number = index + 1
      while (taken.has(number)) number++
      taken.add(number)
    }
    return { index, number, citation }
  })
}

/** In the order in which the sources first appear. */
export const groupCitationCards = (
  citations: ReadonlyArray<VeskoraMessageCitation>
): ReadonlyArray<CitationCardGroup> => {
  const sources = Map.groupBy(numbered(citations), ({ citation }) => citation.sourceId)
  return [...sources].map(([sourceId, cited]) => {
    const entries = cited.map((entry, index) => ({ ...entry, placeInSource: index + 1 }))
    const { kind, label } = entries[0]!.citation
    const path = entries.map(({ citation }) => citation.path).find(isFilled)
    const address = sourceId.trim()
    const url = path === undefined && /^https?:\/\//i.test(address) ? address : undefined
    return { sourceId, label, kind, path, url, entries }
  })
}

/** Which place of its source a citation means. */
export const citationEntryLabel = ({
  citation: { marker },
  placeInSource
}: Pick<CitationCardEntry, "citation" | "placeInSource">): string => {
  const isNumber = !marker.includes("#") && NUMBER.test(marker)
  const place = isNumber ? "" : marker.slice(marker.indexOf("#") + 1).trim()
  return place || `第 ${placeInSource} 处`
}

/** What is quoted; empty where nothing is. */
export const citationCopyText = ({ excerpt = "" }: VeskoraMessageCitation): string => excerpt.trim()

export const citationSourceFileName = ({ label }: Pick<CitationCardGroup, "label">, path: string): string =>
  fileBasename(path).trim() || label

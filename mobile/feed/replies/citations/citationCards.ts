import type { VeskoraMessageCitation } from "@quarnix/contracts/orchestration/messageMeta"
import { isFilled } from "@quarnix/shared/jsonFields"
import { fileBasename } from "../../../markdown/links/filePaths"

export interface CitationCardEntry {
  /** Its place among the citations of the message, from 0. */
  readonly index: number
  /** The number by which the answer refers to the citation, as in "[3]". */
  readonly number: number
  /** Its number among the citations of the same source, from 1. */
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
  /** Set if the source is a web page. */
  readonly url: string | undefined
  readonly entries: ReadonlyArray<CitationCardEntry>
}

const NUMBER = /^\s*\[?0*([1-9]\d*)\]?\s*(?=#|$)/

/** Numbers citations as the answer does, which may skip some or change their order. Without a number there, the place counts. */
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

/** Groups citations by source, in the order in which the sources first appear. */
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

/** The text that is quoted, or an empty text if there is none. */
export const citationCopyText = ({ excerpt = "" }: VeskoraMessageCitation): string => excerpt.trim()

export const citationSourceFileName = ({ label }: Pick<CitationCardGroup, "label">, path: string): string =>
  fileBasename(path).trim() || label

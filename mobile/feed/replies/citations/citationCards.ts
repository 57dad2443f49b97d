import type { VeskoraMessageCitation } from "@quarnix/contracts/orchestration/messageMeta"
import { isFilled } from "@quarnix/shared/jsonFields"
import { fileBasename } from "../../../markdown/links/filePaths"

export interface CitationCardEntry {
  /** Its place among the citations of the message, from 0. */
  readonly index: number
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

/** In the order in which the sources first appear. */
export const groupCitationCards = (
  citations: ReadonlyArray<VeskoraMessageCitation>
): ReadonlyArray<CitationCardGroup> => {
  const sources = Map.groupBy(
    citations.map((citation, index) => ({ index, citation })),
    ({ citation }) => citation.sourceId
  )
  return [...sources].map(([sourceId, entries]) => {
    const { kind, label } = entries[0]!.citation
    const path = entries.map(({ citation }) => citation.path).find(isFilled)
    const address = sourceId.trim()
    const url = path === undefined && /^https?:\/\//i.test(address) ? address : undefined
    return { sourceId, label, kind, path, url, entries }
  })
}

/** Which place of its source a citation means. */
export const citationEntryLabel = ({ citation: { marker }, index }: CitationCardEntry): string => {
  const place = marker.slice(marker.indexOf("#") + 1).trim()
  return place === "" || /^\[\d+\]$/.test(place) ? `第 ${index + 1} 处` : place
}

/** What is quoted; empty where nothing is. */
export const citationCopyText = ({ excerpt = "" }: VeskoraMessageCitation): string => excerpt.trim()

export const citationSourceFileName = ({ label }: Pick<CitationCardGroup, "label">, path: string): string =>
  fileBasename(path).trim() || label

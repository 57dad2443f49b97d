import type { VeskoraMessageCitation } from "@quarnix/contracts/orchestration/messageMeta"
import { type CitationCardGroup, groupCitationCards } from "./citationCards"

/** A source with its citations, for lists without numbers and pages. */
interface CitationSourceGroup extends Pick<CitationCardGroup, "kind" | "label" | "path" | "sourceId"> {
  readonly citations: ReadonlyArray<VeskoraMessageCitation>
}

export const groupCitationsBySource = (
  citations: ReadonlyArray<VeskoraMessageCitation>
): ReadonlyArray<CitationSourceGroup> =>
  groupCitationCards(citations).map(({ entries, kind, label, path, sourceId }) => ({
    sourceId,
    label,
    kind,
    path,
    citations: entries.map(({ citation }) => citation)
  }))

/** "引用 2 份材料 · 5 处", or null if nothing is cited. */
export const citationSummaryLabel = (
  citations: ReadonlyArray<VeskoraMessageCitation> = []
): string | null => {
  if (citations.length === 0) return null
  const places = citations.length === 1 ? "" : ` · ${citations.length} 处`
  return `引用 ${groupCitationsBySource(citations).length} 份材料${places}`
}

const KINDS = { attachment: "附件", source_file: "案卷材料", artifact: "产出" } as const

export const citationSourceKindLabel = (kind: VeskoraMessageCitation["kind"]): string | null =>
  kind === undefined ? null : KINDS[kind]

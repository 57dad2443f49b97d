import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { fieldsOf } from "@quarnix/shared/jsonFields"
import { caseKindBadge } from "../../docket/caseKindBadge"
import { withComputer } from "../../docket/sharedCases"
import { assistantKindTitle, cardKind, isKnownKind } from "./cardKinds"
import type { AssistantCardViewModel, CardDetails } from "./cardView"
import { textOf } from "./payload"
import { doneTile } from "./rows"

const TYPE_TAGS: ReadonlyArray<readonly [ending: RegExp, tag: string]> = [
  [/\.pdf$/i, "PDF"],
  [/\.(?:jpe?g|png|heic|webp)$/i, "JPG"],
  [/\.(?:docx?|wps)$/i, "DOC"],
  [/\.(?:xlsx?|csv)$/i, "XLS"]
]

/** What a proposal was drawn from, by the name of the file. */
export const assistantSourceChip = (
  label: string
): { readonly label: string; readonly typeTag: string | null } => {
  const [ending, typeTag = null] = TYPE_TAGS.find(([each]) => each.test(label)) ?? []
  return { label: ending === undefined ? label : label.replace(ending, ""), typeTag }
}

export const headlineText = ({ headline }: Pick<VeskoraAssistantCard, "headline">): string =>
  headline
    .map(({ text }) => text)
    .join("")
    .trim()

const DEFAULTS: Omit<CardDetails, "title" | "badgeTone" | "primaryLabel"> = {
  headerNote: null,
  body: { type: "none" },
  note: null,
  noteTone: "muted",
  copy: null,
  variants: [],
  selectedVariantId: null,
  figure: null,
  facts: [],
  triage: null,
  conflictHits: [],
  autonomyFlow: null,
  ask: null,
  receiptTile: doneTile("已办", "ok"),
  noteFile: null
}

/** By the id of a case. */
export interface CaseFacts {
  /** What it is about. */
  readonly causeOfAction?: (projectId: string) => string | null | undefined
  /** Where another computer has a case of the same name. */
  readonly computerToName?: (projectId: string) => string | null
}

/** What stands on a card. Every screen that shows one reads it here. */
export const assistantCardView = (
  card: VeskoraAssistantCard,
  now: number,
  { causeOfAction, computerToName }: CaseFacts = {}
): AssistantCardViewModel => {
  const { approve = "批准", read, title: kindTitle, tone = "neutral" } = cardKind(card.kind)
  const projectId = card.projectId ?? null
  const projectTitle = textOf(card.projectTitle) || null
  const headline = headlineText(card)
  const failed = card.status === "failed"
  const caseBadge = (ofCase: string | null, title: string | null) =>
    caseKindBadge(textOf(ofCase && causeOfAction?.(ofCase))) ?? caseKindBadge(title ?? "")
  const details = read?.({
    card,
    payload: fieldsOf(card.payload),
    headline,
    now,
    caseBadge,
    kindTitle: (kind) => (isKnownKind(kind) ? assistantKindTitle(kind) : null)
  })
  return {
    ...DEFAULTS,
    badgeTone: tone,
    primaryLabel: card.class === "confirm" ? approve : null,
    ...details,
    title: textOf(details?.title, headline, kindTitle),
    headerNote: projectTitle === null ? (details?.headerNote ?? null) : null,
    ...(failed && { badgeTone: "danger", note: textOf(card.statusNote, "没办成"), noteTone: "danger" }),
    id: card.id,
    version: card.version,
    kind: card.kind,
    kindTitle,
    projectId,
    projectTitle: projectTitle && withComputer(projectId && computerToName?.(projectId), projectTitle),
    caseBadge: caseBadge(projectId, projectTitle),
    sources: (card.sources ?? [])
      .map(({ label }) => assistantSourceChip(label))
      .filter(({ label }) => label !== ""),
    failed
  }
}

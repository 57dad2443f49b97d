import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { fieldsOf, isJsonObject } from "@quarnix/shared/jsonFields"
import type { NameCase } from "../../connection/caseNames"
import { caseKindBadge } from "../../docket/caseKindBadge"
import { earlierDay, formatAssistantDateTime } from "./assistantTime"
import { assistantKindTitle, cardKind, isKnownKind } from "./cardKinds"
import type { AssistantCardViewModel, CardDetails, CardKind, CardReading } from "./cardView"
import { isQuestion, readAsk } from "./kinds/questions"
import { joined, proseOf, saidIn, textOf, wordsOf } from "./payload"
import { doneTile, quoteBody } from "./rows"

const TYPE_TAGS: ReadonlyArray<readonly [ending: RegExp, tag: string]> = [
  [/\.pdf$/i, "PDF"],
  [/\.(?:jpe?g|png|heic|webp)$/i, "JPG"],
  [/\.(?:docx?|wps)$/i, "DOC"],
  [/\.(?:xlsx?|csv)$/i, "XLS"]
]

/** A file from which the steward drew a proposal: "传票.pdf" becomes "传票" with the tag "PDF". */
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
  isUnclear: false,
  copy: null,
  variants: [],
  selectedVariant: 0,
  when: null,
  figure: null,
  facts: [],
  triage: null,
  conflictHits: [],
  autonomyFlow: null,
  ask: null,
  receiptTile: doneTile("已办", "ok"),
  noteFile: null
}

/** What the phone knows of a case, by the case's id. */
export interface CaseFacts {
  /** The case's cause of action, such as "民间借贷纠纷". */
  readonly causeOfAction?: (projectId: string) => string | null | undefined
  readonly nameCase?: NameCase
}

/**
 * All texts of the payload that are meant for the lawyer, whatever the fields are called. Texts for programs have no Chinese in
 * them.
 */
const allWords = ({ headline, payload }: CardReading): string => {
  const title = wordsOf(headline, payload["title"])
  const words = Object.entries(payload).flatMap(([name, value]) => {
    const text = proseOf(value)
    const isRead = ["text", "content", "detail"].includes(name) || /[\u4E00-\u9FFF]/.test(text)
    return isRead && text !== title ? text : []
  })
  return joined([...new Set(words)], "\n")
}

/**
 * Reads a card whose kind has no `read` of its own. A card to approve shows all its texts for the lawyer, and any other card only
 * its main text.
 */
const readPlain = (reading: CardReading): Partial<CardDetails> => ({
  body: quoteBody(reading.card.class === "confirm" ? allWords(reading) : saidIn(reading.payload))
})

const readUnknown = ({ headline, payload }: CardReading): Partial<CardDetails> => {
  const said = wordsOf(payload)
  return { isUnclear: true, body: quoteBody(said === headline ? "" : said) }
}

/** Whether a card does not say what the lawyer would approve. */
const isBlank = (title: string, { body, facts, figure, note, noteFile, triage }: CardDetails): boolean =>
  title === "" &&
  body.type === "none" &&
  facts.length === 0 &&
  [figure, note, noteFile, triage].every((each) => each === null)

const readerOf = (card: VeskoraAssistantCard): NonNullable<CardKind["read"]> => {
  if (isQuestion(card)) return readAsk
  return isKnownKind(card.kind) ? (cardKind(card.kind).read ?? readPlain) : readUnknown
}

/** What stands on a card. Every screen that shows one reads it here. */
export const assistantCardView = (
  card: VeskoraAssistantCard,
  now: number,
  { causeOfAction, nameCase = (_, title) => title }: CaseFacts = {}
): AssistantCardViewModel => {
  const { approve = "批准", title: kindTitle, tone = "neutral" } = cardKind(card.kind)
  const projectId = card.projectId ?? null
  const ownTitle = textOf(card.projectTitle)
  const projectTitle = nameCase(projectId, ownTitle || null)
  const headline = headlineText(card)
  const failed = card.status === "failed"
  const cause = textOf(projectId && causeOfAction?.(projectId))
  const payload = fieldsOf(card.payload)
  const details: CardDetails = {
    ...DEFAULTS,
    badgeTone: tone,
    primaryLabel: card.class === "confirm" ? approve : null,
    title: wordsOf(headline, payload["title"]),
    ...readerOf(card)({
      card,
      payload,
      headline,
      now,
      nameCase,
      kindTitle: (kind) => (isKnownKind(kind) ? assistantKindTitle(kind) : null)
    })
  }
  const { headerNote, isUnclear, note, noteTone, title } = details
  const isLost = card.payload != null && !isJsonObject(card.payload)
  return {
    ...details,
    title: title || kindTitle,
    headerNote: projectTitle === null ? headerNote : null,
    isUnclear: isUnclear || isLost || card.version === undefined || isBlank(title, details),
    ...(failed && {
      badgeTone: "danger",
      // The card's warning still holds when the lawyer tries again.
      note: joined([textOf(card.statusNote, "没办成"), noteTone === "danger" ? note : null]),
      noteTone: "danger"
    }),
    id: card.id,
    kind: card.kind,
    kindTitle,
    projectId,
    projectTitle,
    caseBadge: caseKindBadge(cause) ?? caseKindBadge(ownTitle || (projectTitle ?? "")),
    sources: (card.sources ?? [])
      .map(({ label }) => assistantSourceChip(label))
      .filter(({ label }) => label !== ""),
    failed,
    saidOn: earlierDay(card.createdAt, now),
    comesBack:
      card.status === "snoozed"
        ? `${card.snoozedUntil ? formatAssistantDateTime(card.snoozedUntil, now) : "稍后"} 再提醒`
        : null
  }
}

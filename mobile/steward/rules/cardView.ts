import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import type { JsonObject } from "@quarnix/shared/jsonFields"
import type { NameCase } from "../../connection/caseNames"

type BadgeTone = "signal" | "danger" | "neutral"

export interface CardRow {
  readonly label: string
  readonly value: string
  /** True if the value no longer holds. */
  readonly struck?: boolean
  /** The whole text that stands behind the row, such as that of a new file. */
  readonly detail?: string
}

export type CardBody =
  | { readonly type: "none" }
  | { readonly type: "quote"; readonly text: string }
  | {
      readonly type: "rows"
      readonly rows: ReadonlyArray<CardRow>
      /** What stands on the card only once it is opened, and the row that says so until then. */
      readonly rest?: { readonly summary: CardRow; readonly rows: ReadonlyArray<CardRow> }
    }

/** A small leaf of a calendar. */
export interface ReceiptTile {
  readonly unit: string
  readonly value: string
  readonly tone: "ok" | "blue" | "redline" | "ink"
}

export interface CaseCandidate {
  readonly projectId: string
  readonly title: string
  readonly reason: string | null
}

export interface AssistantAskOption {
  readonly id: string
  readonly label: string
  readonly hint: string | null
  readonly recommended?: true
}

export interface AssistantAskQuestion {
  readonly id: string
  readonly title: string | null
  readonly prompt: string
  readonly multiSelect: boolean
  readonly allowOther: boolean
  readonly options: ReadonlyArray<AssistantAskOption>
}

export interface AssistantAskView {
  readonly kind: string
  readonly question: string
  readonly options: ReadonlyArray<AssistantAskOption>
  /** Several questions, one after the other, in place of the one above. */
  readonly questions?: ReadonlyArray<AssistantAskQuestion>
  readonly allowFreeText: boolean
  readonly placeholder: string
}

/** What the kind of a card decides. */
export interface CardDetails {
  readonly badgeTone: BadgeTone
  /** Where the card comes from, for one that belongs to no case yet. */
  readonly headerNote: string | null
  readonly title: string
  readonly body: CardBody
  readonly note: string | null
  readonly noteTone: "muted" | "danger"
  readonly primaryLabel: string | null
  /** True if the app can't tell all that would be done. The card can't be approved here then. */
  readonly isUnclear: boolean
  /** The letter that the main button puts on the clipboard. */
  readonly copy: string | null
  /** The texts to choose from. An id is empty where the computer gives none: then it can't be told which one was chosen. */
  readonly variants: ReadonlyArray<{ readonly id: string; readonly label: string; readonly text: string }>
  /** The index of the text that the steward proposes. */
  readonly selectedVariant: number
  /** The time of what is to be approved, for places that otherwise show only a small tile. */
  readonly when: string | null
  readonly figure: { readonly value: string; readonly sub: string | null } | null
  readonly facts: ReadonlyArray<{
    readonly id: string
    readonly label: string
    readonly value: string
    readonly accepted: boolean
  }>
  readonly triage: {
    readonly fileName: string
    readonly docKindLabel: string | null
    readonly summary: string | null
    readonly detectedProjectId: string | null
    readonly candidates: ReadonlyArray<CaseCandidate>
    readonly actions: ReadonlyArray<{
      readonly id: string
      readonly label: string
      readonly detail: string | null
      readonly selected: boolean
    }>
  } | null
  readonly conflictHits: ReadonlyArray<{ readonly name: string; readonly role: string }>
  readonly autonomyFlow: {
    readonly fromLabel: string
    readonly toLabel: string
    readonly scope: "case" | "global"
  } | null
  readonly ask: AssistantAskView | null
  readonly receiptTile: ReceiptTile
  readonly noteFile: {
    readonly label: string
    readonly candidates: ReadonlyArray<CaseCandidate>
    readonly selectedProjectId: string | null
  } | null
}

/** A card as it is drawn. */
export interface AssistantCardViewModel extends CardDetails {
  readonly id: string
  readonly kind: string
  readonly kindTitle: string
  readonly projectId: string | null
  /** The name of the case, with its computer where that has to be said. */
  readonly projectTitle: string | null
  readonly caseBadge: string | null
  readonly sources: ReadonlyArray<{ readonly label: string; readonly typeTag: string | null }>
  readonly failed: boolean
  /** The day on which the card was brought, where that is past: its texts may count the days from there. */
  readonly saidOn: string | null
  /** When a card that was put off comes back. */
  readonly comesBack: string | null
}

export interface CardReading {
  readonly card: VeskoraAssistantCard
  readonly payload: JsonObject
  readonly headline: string
  readonly now: number
  readonly nameCase: NameCase
  readonly kindTitle: (kind: string) => string | null
}

/** One kind of card. Fields that it leaves out are as on any card. */
export interface CardKind {
  readonly title: string
  /** The label of the main button. It says what the lawyer allows by pressing it. */
  readonly approve?: string
  readonly tone?: BadgeTone
  readonly read?: (reading: CardReading) => Partial<CardDetails>
}

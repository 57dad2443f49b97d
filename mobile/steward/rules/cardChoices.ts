import type { VeskoraAssistantDecisionPatch } from "@quarnix/contracts/product/assistantMethods"
import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import * as Schema from "effect/Schema"
import type { AssistantCardActions } from "./cardActions"
import type { AssistantCardViewModel } from "./cardView"

// What the lawyer has chosen on a card, and what its button does with that. Wordings, facts and steps are identified by their
// index, because the ids that a computer sends may repeat.

const Places = Schema.Array(Schema.Int)

/** The case that the lawyer has chosen for the card. */
const CaseSelection = Schema.Struct({ projectId: Schema.String, title: Schema.String })
export type CaseSelection = typeof CaseSelection.Type

export const CardChoices = Schema.Struct({
  /** The index of the chosen wording. Absent until the lawyer chooses one. */
  variant: Schema.optionalKey(Schema.Int),
  /** The indexes of the ticked facts, in the order in which they were ticked. */
  facts: Places,
  triageActions: Places,
  /** The case that the lawyer has chosen, or null for the one that the steward proposes. */
  picked: Schema.NullOr(CaseSelection),
  scope: Schema.Literals(["case", "global"])
})
export type CardChoices = typeof CardChoices.Type

export const isCardChoices = Schema.is(CardChoices)

const placesWhere = <Entry>(entries: ReadonlyArray<Entry>, is: (entry: Entry) => boolean) =>
  entries.flatMap((entry, place) => (is(entry) ? [place] : []))

/** The steward's own proposal, as the choices that the card starts with. */
export const proposedChoices = ({ autonomyFlow, facts, triage }: AssistantCardViewModel): CardChoices => ({
  facts: placesWhere(facts, ({ accepted }) => accepted),
  triageActions: placesWhere(triage?.actions ?? [], ({ selected }) => selected),
  picked: null,
  scope: autonomyFlow?.scope ?? "global"
})

export const toggled = (places: ReadonlyArray<number>, place: number): ReadonlyArray<number> =>
  places.includes(place) ? places.filter((each) => each !== place) : [...places, place]

interface ChosenCard {
  readonly card: VeskoraAssistantCard
  readonly view: AssistantCardViewModel
  readonly choices: CardChoices
}

export const chosenVariant = ({ view, choices }: Pick<ChosenCard, "choices" | "view">) =>
  view.variants[choices.variant ?? view.selectedVariant] ?? view.variants[0] ?? null

/** The case that the card will go to. Null unless the card names that case, or the lawyer has chosen it. */
export const chosenCase = ({
  choices,
  view: { noteFile, projectId, projectTitle, triage }
}: Pick<ChosenCard, "choices" | "view">): string | null => {
  if (choices.picked !== null) return choices.picked.projectId
  const proposed = noteFile ? noteFile.selectedProjectId : (triage?.detectedProjectId ?? projectId)
  const { candidates = [] } = noteFile ?? triage ?? {}
  const isNamed =
    (projectTitle !== null && proposed === projectId) ||
    candidates.some((candidate) => candidate.projectId === proposed)
  return isNamed ? proposed : null
}

/** A permission can't be for one case where the card belongs to none. */
export const chosenScope = ({ choices, view }: Pick<ChosenCard, "choices" | "view">): "case" | "global" =>
  view.projectId === null ? "global" : choices.scope

export interface PrimaryAction {
  readonly label: string
  /** False while the lawyer still has to choose something. */
  readonly isReady: boolean
  /** Null if the button only copies a text. */
  readonly decision: "approve" | "retry" | null
  readonly patch?: VeskoraAssistantDecisionPatch
  readonly copy?: { readonly text: string; readonly toast: string }
}

/** A card may come back with fewer entries than were ticked. */
const idsAt = (entries: ReadonlyArray<{ readonly id: string }>, places: ReadonlyArray<number>) =>
  places.flatMap((place) => entries[place]?.id ?? [])

/** Whether two facts or steps share a ticked id, so that the computer could not tell which one is meant. */
export const isAmbiguous = ({
  choices,
  view: { facts, triage }
}: Pick<ChosenCard, "choices" | "view">): boolean =>
  [
    { entries: facts, places: choices.facts },
    { entries: triage?.actions ?? [], places: choices.triageActions }
  ].some(({ entries, places }) =>
    idsAt(entries, places).some((id) => entries.filter((each) => each.id === id).length > 1)
  )

/** What the choices add to an approval. Null while something is missing. */
const patchOf = (chosen: ChosenCard): VeskoraAssistantDecisionPatch | undefined | null => {
  const { choices, view } = chosen
  if (view.noteFile !== null) {
    const projectId = chosenCase(chosen)
    return projectId === null ? null : { projectId }
  }
  switch (view.kind) {
    case "case_facts": {
      const acceptedFactIds = idsAt(view.facts, choices.facts)
      return acceptedFactIds.length === 0 ? null : { acceptedFactIds }
    }
    case "file_triage": {
      const triageProjectId = chosenCase(chosen)
      const selectedActionIds = idsAt(view.triage?.actions ?? [], choices.triageActions)
      return triageProjectId === null || selectedActionIds.length === 0
        ? null
        : { selectedActionIds, triageProjectId }
    }
    case "autonomy_grant":
      return { scope: chosenScope(chosen) }
    case "outbound_message": {
      const { id = "" } = chosenVariant(chosen) ?? {}
      return id === "" ? undefined : { selectedVariantId: id }
    }
    default:
      return undefined
  }
}

/** The text that the button copies, for the lawyer to send by hand. */
const copyOf = (chosen: ChosenCard): PrimaryAction["copy"] => {
  const { kind, copy } = chosen.view
  const variant = chosenVariant(chosen)
  if (kind === "outbound_message" && variant !== null) {
    return { text: variant.text, toast: "已复制，可直接去微信粘贴" }
  }
  return kind === "fee_request" && copy !== null
    ? { text: copy, toast: "已复制请款说明，可直接粘贴" }
    : undefined
}

/** What the card's main button does. Null if the card must be decided at the computer. */
export const primaryAction = (chosen: ChosenCard, actions: AssistantCardActions): PrimaryAction | null => {
  const { card, view } = chosen
  if (view.isUnclear || isAmbiguous(chosen)) return null
  const patch = patchOf(chosen)
  const isReady = patch !== null
  const sent = patch ? { patch } : {}
  if (view.failed) {
    if (!actions.retry) return null
    // The computer knows what was approved, perhaps on another device and for another case than the steward had proposed. So it
    // is told only what the lawyer has chosen here.
    const isChosen = JSON.stringify(chosen.choices) !== JSON.stringify(proposedChoices(view))
    return { label: "重试", isReady, decision: "retry", ...(isChosen && sent) }
  }
  const label = view.primaryLabel ?? "批准"
  const copy = copyOf(chosen)
  // A wording without an id can't be named to the computer.
  const isTold = chosenVariant(chosen)?.id !== ""
  if (actions.approve && isTold) {
    return { label, isReady, decision: "approve", ...sent, ...(copy && { copy }) }
  }
  const isCopied =
    actions.approve || actions.copyOnly || (view.kind === "fee_request" && card.status === "pending" && copy)
  return isCopied ? { label, isReady: copy !== undefined, decision: null, ...(copy && { copy }) } : null
}

import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { type AssistantActionPolicy, assistantCardActions } from "../rules/cardActions"
import { type CardChoices, type PrimaryAction, primaryAction } from "../rules/cardChoices"
import type { AssistantCardViewModel } from "../rules/cardView"

/** Whether the lawyer has to choose something on the card before she approves it. A row has no room for that. */
const hasChoices = ({ autonomyFlow, facts, noteFile, triage }: AssistantCardViewModel): boolean =>
  autonomyFlow !== null || facts.length > 0 || noteFile !== null || triage !== null

/** Whether the card has a warning, which must be read before the card is approved. */
const warns = ({ badgeTone, conflictHits, noteTone }: AssistantCardViewModel): boolean =>
  badgeTone === "danger" || noteTone === "danger" || conflictHits.length > 0

/** What the button in a card's row does. Null if the card has to be opened first. */
export const confirmAction = (
  card: VeskoraAssistantCard,
  view: AssistantCardViewModel,
  choices: CardChoices,
  policy: AssistantActionPolicy
): PrimaryAction | null => {
  if (hasChoices(view) || warns(view)) return null
  const action = primaryAction({ card, view, choices }, assistantCardActions(card, policy))
  return action?.isReady ? action : null
}

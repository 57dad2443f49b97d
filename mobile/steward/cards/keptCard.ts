import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import * as Schema from "effect/Schema"
import type { SetStateAction } from "react"
import { keptName } from "../../kept/keptStore"
import { keptValues } from "../../kept/keptValues"
import { useKeptState } from "../../kept/useKeptState"
import { CardChoices, isCardChoices, proposedChoices } from "../rules/cardChoices"
import type { AssistantCardViewModel } from "../rules/cardView"

type Card = Pick<VeskoraAssistantCard, "id" | "version">

/** The key for all that was chosen or answered on a card, on any of its versions. */
export const keptOfCard = (environmentId: string, { id }: Pick<Card, "id">): string =>
  keptName(environmentId, "card", id)

/** The key for the answers on a card. It contains the version: answers to one version say nothing about the next. */
export const cardName = (environmentId: string, card: Card): string =>
  keptName(keptOfCard(environmentId, card), `${card.version}`)

const LastChoices = Schema.Struct({
  version: Schema.optionalKey(Schema.Finite),
  /** What the card said then, as JSON. */
  payload: Schema.String,
  choices: CardChoices
})
type LastChoices = typeof LastChoices.Type

const isLastChoices = Schema.is(Schema.NullOr(LastChoices))

const choicesName = (environmentId: string, card: Pick<Card, "id">): string =>
  keptName(keptOfCard(environmentId, card), "choices")

/**
 * What was chosen on the cards that were approved since the start of the app. It is no longer kept then, but a card that is
 * taken back, or has failed, stands there again as the lawyer approved it.
 */
const approved = new Map<string, LastChoices>()

/** Call it before what was chosen on an approved card is forgotten. */
export const rememberApproved = (environmentId: string, card: Pick<Card, "id">): void => {
  const name = choicesName(environmentId, card)
  const last = keptValues.get(name, isLastChoices)
  if (last) approved.set(name, last)
}

/**
 * What the lawyer has chosen on a card, wherever that is shown. A computer counts a new version also when a card is only put
 * off, and it must not come back with the steward's proposals in place of her choices. They end when the card says something
 * else.
 */
export const useCardChoices = (
  environmentId: string,
  card: Pick<VeskoraAssistantCard, "id" | "payload" | "version">,
  view: AssistantCardViewModel
) => {
  const { version } = card
  const payload = JSON.stringify(card.payload ?? null)
  // Earlier versions of the app kept them for one version of the card.
  const [first] = useKeptState(cardName(environmentId, card), isCardChoices, proposedChoices(view))
  const name = choicesName(environmentId, card)
  const [last, keep] = useKeptState<LastChoices | null>(name, isLastChoices, approved.get(name) ?? null)
  const choicesOf = (kept: LastChoices | null): CardChoices =>
    kept !== null && (kept.version === version || kept.payload === payload) ? kept.choices : first
  const choose = (next: SetStateAction<CardChoices>) =>
    keep((before) => ({
      ...(version !== undefined && { version }),
      payload,
      choices: typeof next === "function" ? next(choicesOf(before)) : next
    }))
  return [choicesOf(last), choose] as const
}

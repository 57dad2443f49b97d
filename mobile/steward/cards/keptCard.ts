import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import * as Schema from "effect/Schema"
import { type SetStateAction, useSyncExternalStore } from "react"
import { keptName } from "../../kept/keptStore"
import { keptValues, waitingName } from "../../kept/keptValues"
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

const isLastChoices = Schema.is(LastChoices)

const choicesName = (environmentId: string, card: Pick<Card, "id">): string =>
  keptName(keptOfCard(environmentId, card), "choices")

const isApprovedCards = Schema.is(Schema.Array(Schema.Struct({ cardId: Schema.String, last: LastChoices })))

/** Only what was done today can be taken back. */
const MOST_APPROVED = 20

/**
 * What was chosen on the cards that were approved last. It no longer counts as begun then, but a card that is taken back, or
 * has failed, stands there again as the lawyer approved it.
 */
const approvedCards = (environmentId: string) =>
  keptValues.get(waitingName(environmentId, "approved cards"), isApprovedCards) ?? []

const approvedChoices = (environmentId: string, card: Pick<Card, "id">) =>
  approvedCards(environmentId).find(({ cardId }) => cardId === card.id)?.last

/** Call it before what was chosen on an approved card is forgotten. */
export const rememberApproved = (environmentId: string, card: Pick<Card, "id">): void => {
  const last = keptValues.get(choicesName(environmentId, card), isLastChoices)
  if (last === undefined) return
  const others = approvedCards(environmentId).filter(({ cardId }) => cardId !== card.id)
  const approved = [{ cardId: card.id, last }, ...others].slice(0, MOST_APPROVED)
  keptValues.keep(waitingName(environmentId, "approved cards"), approved)
}

/**
 * Call it once an approval was taken back. What was chosen counts as begun again: the card may next be approved on another
 * device, for another case.
 */
export const takeBackApproved = (environmentId: string, card: Pick<Card, "id">): void => {
  const name = choicesName(environmentId, card)
  const last = approvedChoices(environmentId, card)
  if (last && keptValues.get(name, isLastChoices) === undefined) keptValues.keep(name, last)
}

type ChosenOn = Pick<VeskoraAssistantCard, "id" | "payload" | "status" | "version">

const payloadOf = ({ payload }: ChosenOn) => JSON.stringify(payload ?? null)

/**
 * What was last chosen on a card. A computer counts a new version also when a card is only put off, and it must not come back
 * with the steward's proposals in place of the lawyer's choices. They end when the card says something else.
 */
export const choicesOn = (environmentId: string, card: ChosenOn): CardChoices | undefined => {
  const kept = keptValues.get(choicesName(environmentId, card), isLastChoices)
  const last = kept ?? approvedChoices(environmentId, card)
  if (last === undefined || last.version === card.version) return last?.choices
  // Choices are no longer kept once the computer has carried out their approval. Where they are, a card that has failed was
  // approved on another device, perhaps for another case.
  if (card.status === "failed" && kept !== undefined) return undefined
  return last.payload === payloadOf(card) ? last.choices : undefined
}

export const keepChoices = (environmentId: string, card: ChosenOn, choices: CardChoices): void => {
  const { version } = card
  const last: LastChoices = { ...(version !== undefined && { version }), payload: payloadOf(card), choices }
  keptValues.keep(choicesName(environmentId, card), last)
}

/** What the lawyer has chosen on a card, or else what the steward proposes, wherever that is shown. */
export const useCardChoices = (environmentId: string, card: ChosenOn, view: AssistantCardViewModel) => {
  // Earlier versions of the app kept them for one version of the card.
  const [first] = useKeptState(cardName(environmentId, card), isCardChoices, proposedChoices(view))
  const read = () => choicesOn(environmentId, card)
  const choices = useSyncExternalStore(keptValues.subscribe, read) ?? first
  const choose = (next: SetStateAction<CardChoices>) =>
    keepChoices(environmentId, card, typeof next === "function" ? next(read() ?? first) : next)
  return [choices, choose] as const
}

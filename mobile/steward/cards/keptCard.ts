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
  /** The card's payload when the choices were made, as JSON. */
  payload: Schema.String,
  choices: CardChoices
})
type LastChoices = typeof LastChoices.Type

const isLastChoices = Schema.is(LastChoices)

const choicesName = (environmentId: string, card: Pick<Card, "id">): string =>
  keptName(keptOfCard(environmentId, card), "choices")

const isApprovedCards = Schema.is(Schema.Array(Schema.Struct({ cardId: Schema.String, last: LastChoices })))

/** How many approved cards are remembered. Only today's approvals can be taken back, so a few are enough. */
const MOST_APPROVED = 20

/**
 * The choices on the cards that were approved last. They no longer count as unfinished work, but if an approval is taken back or
 * fails, the card shows them again.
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
 * Call it once an approval was taken back. The choices count as unfinished work again. If another device approves the card next,
 * perhaps for another case, `choicesOn` can then tell that it was not this phone.
 */
export const takeBackApproved = (environmentId: string, card: Pick<Card, "id">): void => {
  const name = choicesName(environmentId, card)
  const last = approvedChoices(environmentId, card)
  if (last && keptValues.get(name, isLastChoices) === undefined) keptValues.keep(name, last)
}

type ChosenOn = Pick<VeskoraAssistantCard, "id" | "payload" | "status" | "version">

const payloadOf = ({ payload }: ChosenOn) => JSON.stringify(payload ?? null)

/**
 * The lawyer's last choices on a card. They survive a new version of the card, because computers count one even if a card is only
 * put off. They are dropped once the card's content changes.
 */
export const choicesOn = (environmentId: string, card: ChosenOn): CardChoices | undefined => {
  const kept = keptValues.get(choicesName(environmentId, card), isLastChoices)
  const last = kept ?? approvedChoices(environmentId, card)
  if (last === undefined || last.version === card.version) return last?.choices
  // The phone deletes its choices once the computer has carried out their approval. If a failed card still has some, it was
  // approved on another device, perhaps for another case.
  if (card.status === "failed" && kept !== undefined) return undefined
  return last.payload === payloadOf(card) ? last.choices : undefined
}

export const keepChoices = (environmentId: string, card: ChosenOn, choices: CardChoices): void => {
  const { version } = card
  const last: LastChoices = { ...(version !== undefined && { version }), payload: payloadOf(card), choices }
  keptValues.keep(choicesName(environmentId, card), last)
}

/** The lawyer's choices on a card, or what the steward proposes if she has made none. All screens share them. */
export const useCardChoices = (environmentId: string, card: ChosenOn, view: AssistantCardViewModel) => {
  // Earlier versions of the app stored the choices separately for each version of a card.
  const [first] = useKeptState(cardName(environmentId, card), isCardChoices, proposedChoices(view))
  const read = () => choicesOn(environmentId, card)
  const choices = useSyncExternalStore(keptValues.subscribe, read) ?? first
  const choose = (next: SetStateAction<CardChoices>) =>
    keepChoices(environmentId, card, typeof next === "function" ? next(read() ?? first) : next)
  return [choices, choose] as const
}

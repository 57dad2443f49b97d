import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { keptName } from "../../kept/keptStore"
import { useKeptState } from "../../kept/useKeptState"
import { isCardChoices, proposedChoices } from "../rules/cardChoices"
import type { AssistantCardViewModel } from "../rules/cardView"

type Card = Pick<VeskoraAssistantCard, "id" | "version">

/** The key for the choices on a card. It contains the version: choices on one version say nothing about the next. */
export const cardName = (environmentId: string, { id, version }: Card): string =>
  keptName(environmentId, "card", id, `${version}`)

/** What the lawyer has chosen on a card, wherever that is shown. */
export const useCardChoices = (name: string, view: AssistantCardViewModel) =>
  useKeptState(name, isCardChoices, proposedChoices(view))

import type {
  VeskoraAssistantMessage,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { LISTS } from "../data/applyDecidedCard"
import { parseAssistantTime } from "../rules/assistantTime"
import { saysSomething } from "./messageText"

const timeOf = ({ createdAt }: { readonly createdAt: string }): number =>
  parseAssistantTime(createdAt)?.getTime() ?? Number.NaN

/**
 * What the lawyer asked last, if the steward has not answered it. The steward answers with words, or with nothing but a card.
 * A card is an answer if it stands beside the question or a later message, or was made since the question. It remains one once
 * the lawyer has decided on it.
 */
export const unansweredQuestion = (snapshot: VeskoraAssistantSnapshot): VeskoraAssistantMessage | null => {
  const { cardMessageIds = {}, messages = [] } = snapshot
  const place = messages.findLastIndex(({ patrol, role }) => role === "user" && !patrol)
  const question = messages[place]
  if (question === undefined) return null

  const later = messages.slice(place + 1)
  if (later.some((message) => saysSomething(message, snapshot))) return null

  const withCards = new Set(Object.values(cardMessageIds))
  if ([question, ...later].some(({ id }) => withCards.has(id))) return null

  const askedAt = timeOf(question)
  // The steward also sends notices by itself, such as about a deadline. A notice that answers a question comes with an empty
  // message.
  const lists = LISTS.filter((list) => list !== "infoCards" || later.length > 0)
  const hasNewCard = lists.some((list) => snapshot[list]?.some((card) => timeOf(card) > askedAt))
  return hasNewCard ? null : question
}

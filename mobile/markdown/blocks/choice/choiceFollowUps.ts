import { BLOCK_LANGUAGE_PREFIX } from "../blockKinds"

export interface FollowedMessage {
  readonly id: string
  readonly role: string
  readonly text: string
}

const CHOICE_LANGUAGE = `${BLOCK_LANGUAGE_PREFIX}choice`

/** A long conversation is looked through with every word of its latest reply, so each message is searched once. */
const asks = new WeakMap<FollowedMessage, boolean>()

const holdsChoice = (message: FollowedMessage): boolean => {
  const known = asks.get(message) ?? message.text.toLowerCase().includes(CHOICE_LANGUAGE)
  asks.set(message, known)
  return known
}

/** What the user said after each message that asks, by the message's id. A text that waits to be sent counts too. */
export const computeChoiceFollowUps = (
  messages: ReadonlyArray<FollowedMessage>,
  queuedTexts: ReadonlyArray<string>
): ReadonlyMap<string, string> => {
  const followUps = new Map<string, string>()
  let next = queuedTexts[0]
  for (const message of messages.toReversed()) {
    if (message.role === "user") next = message.text
    else if (message.role === "assistant" && next !== undefined && holdsChoice(message)) {
      followUps.set(message.id, next)
    }
  }
  return followUps
}

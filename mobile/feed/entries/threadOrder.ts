import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import type { ThreadFeedActivity } from "./feedActivity"
import type { MessageEntry } from "./feedEntry"
import { heardAt, isQuestion, ownQuestions, type KnownTurn } from "./ownQuestions"
import type { PlanEntry } from "./proposedPlans"

export type Placed = MessageEntry | ThreadFeedActivity

/** What a computer tells of a turn apart from its messages. */
export type Step = ThreadFeedActivity | PlanEntry

export const isMessage = (placed: Placed): placed is MessageEntry => "message" in placed

/**
 * The time of each message. Even if the clock of a phone is ahead, a question is never later than the message after it. A time
 * that cannot be read is taken from the next message.
 */
const timesOf = (messages: ReadonlyArray<OrchestrationMessage>): ReadonlyArray<number> => {
  let next = Infinity
  return messages
    .toReversed()
    .map((message) => {
      const time = Date.parse(heardAt(message))
      if (!Number.isNaN(time)) next = message.role === "user" ? Math.min(time, next) : time
      return next
    })
    .toReversed()
}

/**
 * Messages keep the thread's own order. The steps of a turn stand between its question and the next one, and there by their
 * time.
 */
export const inThreadOrder = (
  entries: ReadonlyArray<MessageEntry>,
  steps: ReadonlyArray<Step>,
  turns: ReadonlyArray<KnownTurn>
): ReadonlyArray<Placed> => {
  const messages = entries.map(({ message }) => message)
  const times = timesOf(messages)
  /** For each turn, the index of the message below which its last step stands. */
  const places = new Map<string | null, number>(ownQuestions(messages, steps, turns))
  const lastAnswers = new Map<string | null, number>(messages.map(({ turnId }, place) => [turnId, place]))
  const below = messages.map((): Array<Placed> => [])
  const first: Array<Placed> = []
  let place = -1
  for (const step of steps) {
    const { createdAt, turnId } = step
    const time = Date.parse(createdAt)
    const answer = turnId === null ? messages.length : (lastAnswers.get(turnId) ?? -1)
    const isOver = (next: number) => next > answer && isQuestion(messages[next]!)
    // A step that belongs to no turn follows the step before it.
    place = places.get(turnId) ?? place
    while (place + 1 < messages.length && times[place + 1]! <= time && !isOver(place + 1)) place += 1
    if (turnId !== null) places.set(turnId, place)
    ;(below[place] ?? first).push(step)
  }
  return [...first, ...entries.flatMap((entry, index) => [entry, ...below[index]!])]
}

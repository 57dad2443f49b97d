import type {
  OrchestrationLatestTurn,
  OrchestrationMessage
} from "@quarnix/contracts/orchestration/threadContents"

// No turn says which question led to it, and the time of a question may be that of a phone whose clock is wrong, or which had
// no connection. So turns find their questions by the order of the thread. A clock chooses only where some questions led to
// no turn that is known.

/** When the computer received a question, as far as that is known. For a reply, when it began. */
export const heardAt = ({ createdAt, role, updatedAt }: OrchestrationMessage): string =>
  role === "user" ? updatedAt : createdAt

/** A question that has not reached the computer yet has only the phone's time. */
export const isHeardByComputer = ({ createdAt, updatedAt }: OrchestrationMessage): boolean =>
  updatedAt !== createdAt

/** The most by which a phone's clock is believed to be ahead. */
const MOST_AHEAD_MS = 3_600_000

/**
 * How badly a turn fits a question: the time between them. A turn that began before the question does not belong to
 * it, unless the question's time is that of a phone, whose clock may be ahead: then the difference counts tenfold.
 */
const distanceOf = (question: OrchestrationMessage, begunAt: number): number => {
  const delay = begunAt - Date.parse(heardAt(question))
  if (delay >= 0) return delay
  return isHeardByComputer(question) || delay < -MOST_AHEAD_MS ? Infinity : -10 * delay
}

/** Whether a message asks something new. What is said to an agent at work belongs to the question before it. */
export const isQuestion = ({ role, veskora }: OrchestrationMessage): boolean =>
  role === "user" && veskora?.steering !== true

/** What a computer tells of a turn, also of one that has neither done nor said anything. */
export interface KnownTurn extends Pick<OrchestrationLatestTurn, "state" | "startedAt" | "completedAt"> {
  readonly turnId: string
}

interface Step {
  readonly turnId: string | null
  readonly createdAt: string
}

/** When the computer began each turn. */
const beginningsOf = (
  known: ReadonlyArray<KnownTurn>,
  steps: ReadonlyArray<Step>
): ReadonlyMap<string, number> => {
  const begun = new Map<string, number>()
  for (const { completedAt, startedAt, turnId } of known) {
    begun.set(turnId, Date.parse(startedAt ?? completedAt ?? ""))
  }
  for (const { createdAt, turnId } of steps) {
    if (turnId !== null && !begun.has(turnId)) begun.set(turnId, Date.parse(createdAt))
  }
  return begun
}

/** The place of each turn's question among the messages, or -1 where none is there. */
export const ownQuestions = (
  messages: ReadonlyArray<OrchestrationMessage>,
  steps: ReadonlyArray<Step>,
  known: ReadonlyArray<KnownTurn>
): ReadonlyMap<string, number> => {
  const own = new Map<string, number>()
  const begun = beginningsOf(known, steps)
  /** The turns that have answered, or are at work. Each of them knows all that was asked before. */
  const heard: Array<{ readonly question: number; readonly begunAt: number }> = []
  const open = new Set<number>()
  let question = -1
  const hear = (turnId: string, begunAt: number) => {
    own.set(turnId, question)
    open.delete(question)
    heard.push({ question, begunAt })
  }
  messages.forEach((message, place) => {
    const { createdAt, role, turnId } = message
    if (isQuestion(message)) open.add((question = place))
    else if (role === "assistant" && turnId !== null && !own.has(turnId)) {
      hear(turnId, Math.min(Date.parse(createdAt), begun.get(turnId) ?? Infinity))
    }
  })
  const atWork = known.find(({ state, turnId }) => state === "running" && !own.has(turnId))
  if (atWork !== undefined) hear(atWork.turnId, Infinity)

  // The remaining turns have ended without a word. Most belong to one of the questions that are left.
  const silent = [...begun].filter(([turnId]) => !own.has(turnId)).toSorted(([, a], [, b]) => a - b)
  const nearest = (places: ReadonlyArray<number>, begunAt: number): number | undefined => {
    const distances = places.map((place) => distanceOf(messages[place]!, begunAt))
    const least = Math.min(...distances)
    return least < Infinity ? places[distances.indexOf(least)] : undefined
  }
  // The loaded part of a long thread may begin with a message to an agent at work, whose own question is not loaded.
  const isBegun = messages[0]?.role === "user" && !isQuestion(messages[0])
  let last = -1
  silent.forEach(([turnId, begunAt], index) => {
    const next = heard.find((turn) => turn.begunAt > begunAt)
    last = Math.max(last, heard.findLast((turn) => turn.begunAt <= begunAt)?.question ?? -1)
    const left = [...open].filter((place) => place > last && place < (next?.question ?? Infinity))
    const others = silent.slice(index + 1).filter(([, time]) => time < (next?.begunAt ?? Infinity)).length
    const free = left.slice(0, Math.max(1, left.length - others))
    // Otherwise the turn was another try at a question that the turn before or after it has answered.
    const tried = [last, next?.question ?? -1].filter((place) => place >= 0)
    last = nearest(free, begunAt) ?? nearest(tried, begunAt) ?? (isBegun ? undefined : free[0]) ?? last
    own.set(turnId, last)
  })
  return own
}

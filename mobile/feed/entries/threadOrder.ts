import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import { once } from "../worklog/sameAsBefore"
import type { ThreadFeedActivity } from "./feedActivity"
import type { MessageEntry } from "./threadFeed"

// What was said keeps the thread's own order, and the steps stand between it by their time. No clock can be trusted for
// more: a phone may be ahead of the computer or have been without a connection, and the computer's clock may be set back.

export type Placed = MessageEntry | ThreadFeedActivity

export const isMessage = (placed: Placed): placed is MessageEntry => "message" in placed

/** When the computer heard of it. A question was written before, and may have waited on its phone overnight. */
export const heardAt = ({ createdAt, role, updatedAt }: OrchestrationMessage): string =>
  role === "user" ? updatedAt : createdAt

const timeOf = once((placed: Placed) =>
  Date.parse(isMessage(placed) ? heardAt(placed.message) : placed.createdAt)
)

interface Timed<Each extends Placed = Placed> {
  readonly placed: Each
  readonly time: number
}

/** What says no time that can be read stays behind what stood before it in its own list. */
const timed = <Each extends Placed>(list: ReadonlyArray<Each>): ReadonlyArray<Timed<Each>> => {
  let last = 0
  return list.map((placed) => {
    const time = timeOf(placed)
    if (!Number.isNaN(time)) last = time
    return { placed, time: last }
  })
}

/** When the computer began each turn, as far as its steps tell. */
const beginningsOf = (steps: ReadonlyArray<Timed<ThreadFeedActivity>>): ReadonlyMap<string, number> => {
  const begun = new Map<string, number>()
  for (const { placed, time } of steps) {
    if (placed.turnId !== null) begun.set(placed.turnId, Math.min(time, begun.get(placed.turnId) ?? time))
  }
  return begun
}

/** Said while the agent was at work, as the computer itself tells: the steps before it have nothing to do with it. */
const isInterjection = ({ message }: MessageEntry): boolean => message.veskora?.steering === true

/** Its computer has noted by its own clock when it heard of it. Others know only when the phone wrote it. */
export const isHeardByComputer = ({ message }: MessageEntry): boolean =>
  message.updatedAt !== message.createdAt

/** No question stands among the steps that it led to, or below its answer. */
const questionsFirst = (
  messages: ReadonlyArray<Timed<MessageEntry>>,
  begun: ReadonlyMap<string, number>,
  latestTurn: string | null
): ReadonlyArray<Timed<MessageEntry>> => {
  /** The turn of what follows, when it began, and when the next was said. */
  let turn = latestTurn
  let begunAt = begun.get(turn ?? "") ?? Infinity
  let next = Infinity
  return messages
    .toReversed()
    .map((each, index, reversed) => {
      const { role, turnId } = each.placed.message
      if (role !== "user") {
        turn = turnId
        next = each.time
        begunAt = Math.min(each.time, begun.get(turnId ?? "") ?? Infinity)
        return each
      }
      const before = reversed[index + 1]
      // What the agent was told while it worked stays where it came.
      const isToldMeanwhile =
        isHeardByComputer(each.placed) ||
        before?.placed.message.role === "user" ||
        before?.placed.message.turnId === turn
      next = Math.min(each.time, isToldMeanwhile ? next : Math.max(begunAt, before?.time ?? 0))
      return { ...each, time: next }
    })
    .toReversed()
}

export const inThreadOrder = (
  messages: ReadonlyArray<MessageEntry>,
  activities: ReadonlyArray<ThreadFeedActivity>
): ReadonlyArray<Placed> => {
  const steps = timed(activities)
  const begun = beginningsOf(steps)
  const latestTurn = steps.at(-1)?.placed.turnId ?? null
  let last = 0
  /** The first one that has no answer yet. */
  let askedAt: number | null = null
  /** When the computer heard of that one or of a later one, by its own clock. */
  let heardOfIt = Infinity
  /** By how much a turn has to move to stand below its question, where the computer's clock was set back before it. */
  const delays = new Map<string, number>()
  const delayOf = (turnId: string | null, begunAt: number): number => {
    if (turnId === null) return 0
    const delay = delays.get(turnId) ?? Math.max(0, (askedAt ?? 0) - begunAt)
    delays.set(turnId, delay)
    return delay
  }
  const said = questionsFirst(timed(messages), begun, latestTurn).map(({ placed, time }) => {
    const { role, turnId } = placed.message
    if (role === "user") {
      last = Math.max(last, time)
      heardOfIt = Math.min(askedAt === null ? Infinity : heardOfIt, timeOf(placed))
      if (!isInterjection(placed)) askedAt ??= last
    } else {
      last = Math.max(last, time + delayOf(turnId, Math.min(time, begun.get(turnId ?? "") ?? time)))
      askedAt = null
    }
    return { placed, time: last }
  })
  // One that broke off without a word, before that question was asked, has nothing to do with it.
  const latestBegun = begun.get(latestTurn ?? "") ?? Infinity
  if (heardOfIt <= latestBegun) delayOf(latestTurn, latestBegun)
  const done = steps.map(({ placed, time }) => ({
    placed,
    time: time + (delays.get(placed.turnId ?? "") ?? 0)
  }))
  // Of the same moment, messages come first.
  return [...said, ...done].toSorted((a, b) => a.time - b.time).map(({ placed }) => placed)
}

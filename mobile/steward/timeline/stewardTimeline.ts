import type {
  VeskoraAssistantCard,
  VeskoraAssistantMessage
} from "@quarnix/contracts/product/assistantSnapshot"
import { parseAssistantTime } from "../rules/assistantTime"

// A card stands beside the message that it belongs to. If the steward does not name that message, the times decide: a card is
// made shortly before the answer that mentions it, and clocks differ by a second or two.

export interface StewardTimelineInput {
  /** Oldest first. */
  readonly messages: ReadonlyArray<VeskoraAssistantMessage>
  readonly askCards: ReadonlyArray<VeskoraAssistantCard>
  readonly confirmCards: ReadonlyArray<VeskoraAssistantCard>
  readonly doingCards?: ReadonlyArray<VeskoraAssistantCard>
  readonly infoCards?: ReadonlyArray<VeskoraAssistantCard>
  readonly doneTodayCards: ReadonlyArray<VeskoraAssistantCard>
  /** The id of the message that a card follows, by the card's id. Overrides the times. */
  readonly cardMessageIds?: Readonly<Record<string, string | null>> | undefined
}

interface StewardMessageRow {
  readonly kind: "message"
  readonly key: string
  readonly message: VeskoraAssistantMessage
}

type StewardCardRowKind = "ask" | "confirm" | "doing" | "info" | "receipt"

interface StewardCardRow {
  readonly kind: StewardCardRowKind
  readonly key: string
  readonly card: VeskoraAssistantCard
}

type StewardTimelineRow = StewardMessageRow | StewardCardRow

/** The order of cards that have the same time. */
const RANK: Readonly<Record<StewardCardRowKind, number>> = {
  ask: 0,
  confirm: 1,
  doing: 2,
  info: 3,
  receipt: 4
}

/** A card this little older than a message still counts as made after it, because clocks differ. */
const SLACK_MS = 2000
/** How long after a card the answer that belongs to it may come. */
const ANSWER_AFTER_MS = { info: 60_000, other: 900_000 }

const parseMs = (text: string | null | undefined): number | null =>
  parseAssistantTime(text)?.getTime() ?? null

const isDirectAssistantReply = ({
  handoffResult,
  patrol,
  role,
  routineFinding
}: VeskoraAssistantMessage): boolean => role !== "user" && !patrol && !routineFinding && !handoffResult

interface TaggedCard extends StewardCardRow {
  readonly time: number | null
  readonly place: number
}

const tagged = (input: StewardTimelineInput): ReadonlyArray<TaggedCard> => {
  const of = (
    kind: StewardCardRowKind,
    cards: ReadonlyArray<VeskoraAssistantCard> = [],
    timeOf = ({ createdAt }: VeskoraAssistantCard): string | null => createdAt
  ) => cards.map((card) => ({ kind, key: `${kind}-${card.id}`, card, time: parseMs(timeOf(card)) }))
  return [
    ...of("ask", input.askCards),
    ...of("confirm", input.confirmCards),
    ...of("doing", input.doingCards, ({ createdAt, updatedAt }) => updatedAt || createdAt),
    ...of("info", input.infoCards),
    ...of("receipt", input.doneTodayCards, ({ createdAt, settledAt }) => settledAt || createdAt)
  ].map((card, place) => ({ ...card, place }))
}

const compareTaggedCards = (a: TaggedCard, b: TaggedCard): number =>
  (a.time !== null && b.time !== null && a.time - b.time) || RANK[a.kind] - RANK[b.kind] || a.place - b.place

const inCardOrder = (cards: ReadonlyArray<TaggedCard>): ReadonlyArray<StewardCardRow> =>
  cards.toSorted(compareTaggedCards).map(({ card, key, kind }) => ({ kind, key, card }))

const BEFORE_ALL = -1

/** Returns a function that finds the last message written by a given time. The times may be in any order. */
const lastBy = (times: ReadonlyArray<number | null>): ((time: number) => number) => {
  // For each message, the earliest time from there on. These times are in order, so they can be searched.
  const earliest = times.map((time) => time ?? Infinity)
  for (let index = earliest.length - 2; index >= 0; index--) {
    earliest[index] = Math.min(earliest[index]!, earliest[index + 1]!)
  }
  return (time) => {
    let from = 0
    let to = earliest.length
    while (from < to) {
      const middle = (from + to) >> 1
      if (earliest[middle]! <= time) from = middle + 1
      else to = middle
    }
    return from - 1
  }
}

/** The index of the message that a card follows. Null for a notice that is older than all shown messages. */
const placeOf = (
  { kind, time }: TaggedCard,
  messages: ReadonlyArray<VeskoraAssistantMessage>,
  times: ReadonlyArray<number | null>,
  anchorOf: (time: number) => number,
  pinnedTo: number | undefined
): number | null => {
  if (pinnedTo !== undefined) return pinnedTo
  const isInfo = kind === "info"
  if (time === null) {
    if (isInfo) return null
    return kind === "ask" || kind === "doing" ? messages.length - 1 : BEFORE_ALL
  }
  const anchor = anchorOf(time + SLACK_MS)
  if (anchor === BEFORE_ALL && isInfo) return null
  const next = messages[anchor + 1]
  if (next === undefined || !isDirectAssistantReply(next)) return anchor
  const nextTime = times[anchor + 1] ?? null
  const isClose =
    nextTime === null ? !isInfo : nextTime - time <= (isInfo ? ANSWER_AFTER_MS.info : ANSWER_AFTER_MS.other)
  return isClose ? anchor + 1 : anchor
}

/** What was said and what the steward brought, in the order in which it is read. */
export const buildStewardTimeline = (input: StewardTimelineInput): ReadonlyArray<StewardTimelineRow> => {
  const { cardMessageIds = {}, messages } = input
  const cards = tagged(input)
  if (messages.length === 0) return inCardOrder(cards.filter(({ kind }) => kind !== "info"))
  const positions = new Map(messages.map(({ id }, index) => [id, index]))
  const times = messages.map(({ createdAt }) => parseMs(createdAt))
  const anchorOf = lastBy(times)
  const placed = Map.groupBy(cards, (each) => {
    const messageId = Object.hasOwn(cardMessageIds, each.card.id) ? cardMessageIds[each.card.id] : null
    return placeOf(each, messages, times, anchorOf, messageId == null ? undefined : positions.get(messageId))
  })
  const cardsAfter = (place: number) => inCardOrder(placed.get(place) ?? [])
  return [
    ...cardsAfter(BEFORE_ALL),
    ...messages.flatMap((message, index): ReadonlyArray<StewardTimelineRow> => [
      { kind: "message", key: `msg-${message.id}`, message },
      ...cardsAfter(index)
    ])
  ]
}

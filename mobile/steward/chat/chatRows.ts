import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import type {
  VeskoraAssistantCard,
  VeskoraAssistantMessage,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { assistantLead, type LeadRun, scopeAssistantSnapshot } from "../rules/assistantSummary"
import { parseAssistantTime } from "../rules/assistantTime"
import { isQuestion } from "../rules/kinds/questions"
import { isNotice } from "../rules/noticeGroup"
import { buildStewardTimeline } from "../timeline/stewardTimeline"
import { isGrowing, saysSomething } from "./messageText"
import { unansweredQuestion } from "./unansweredQuestion"

type Delivery = "sending" | "queued" | "there"

/** What the chat shows, one below the other. A row that says the same is the same object, and is not drawn again. */
export type ChatRow =
  | { readonly kind: "scope"; readonly key: string; readonly projectTitle: string }
  | { readonly kind: "lead"; readonly key: string; readonly runs: ReadonlyArray<LeadRun> }
  | {
      readonly kind: "message"
      readonly key: string
      readonly message: VeskoraAssistantMessage
      readonly prevMessage: VeskoraAssistantMessage | undefined
      /** True if there is a later message. */
      readonly hasLaterActivity: boolean
      readonly isExpanded: boolean
      /** True while the steward is still writing the message. */
      readonly isGrowing: boolean
      /** Whether the message has reached the computer. */
      readonly delivery: Delivery
    }
  | {
      readonly kind: "ask" | "confirm" | "receipt"
      readonly key: string
      readonly card: VeskoraAssistantCard
    }
  | {
      readonly kind: "doing"
      readonly key: string
      readonly card: VeskoraAssistantCard
      readonly isQueued: boolean
    }
  | { readonly kind: "info_group"; readonly key: string; readonly cards: ReadonlyArray<VeskoraAssistantCard> }
  | { readonly kind: "snoozed"; readonly key: string; readonly count: number; readonly isOpen: boolean }
  /** How many entries of the steward's answer this app could not read. */
  | { readonly kind: "left_out"; readonly key: string; readonly count: number }
  | {
      readonly kind: "thinking"
      readonly key: string
      readonly stepLabel: string | null
      readonly askedAt: number | null
    }
  /** Why there is no answer to what was asked last. */
  | { readonly kind: "broken"; readonly key: string; readonly error: string | null }
  | { readonly kind: "plays"; readonly key: string; readonly plays: ReadonlyArray<PracticeQuickPlay> }

/** A ready-made request that is sent with one tap. */
export interface PracticeQuickPlay {
  readonly tag: string
  readonly tone: "signal" | "danger"
  readonly label: string
  /** The text that is sent. */
  readonly prompt: string
}

export interface ChatInput {
  readonly snapshot: VeskoraAssistantSnapshot
  /** The messages of earlier days, followed by those of the snapshot. */
  readonly messages: ReadonlyArray<VeskoraAssistantMessage>
  readonly project: { readonly id: string; readonly title: string } | null
  readonly queuedIds: ReadonlyArray<string>
  readonly expandedIds: ReadonlySet<string>
  readonly showsSnoozed: boolean
  /** Requests to suggest while no card waits for the lawyer. */
  readonly plays: ReadonlyArray<PracticeQuickPlay>
  readonly now: number
}

const MOST_RECEIPTS = 20
const NOT_ANSWERED = "本轮未能生成回复，请点击重试。"

/** The prefix of a message's id until the computer's answer contains the message. */
const PENDING_ID = "queued-"

const deliveryOf = ({ id }: VeskoraAssistantMessage, { queuedIds }: ChatInput): Delivery => {
  if (queuedIds.includes(id)) return "queued"
  return id.startsWith(PENDING_ID) ? "sending" : "there"
}

type Scoped = ReturnType<typeof scopeAssistantSnapshot>

/** The messages, with the cards between them. */
const conversationRows = (input: ChatInput, scoped: Scoped): ReadonlyArray<ChatRow> => {
  const { expandedIds, messages, queuedIds, snapshot } = input
  const isShown = (message: VeskoraAssistantMessage) => saysSomething(message, snapshot)
  const latest = messages.findLast(isShown)
  const timeline = buildStewardTimeline({
    messages,
    askCards: scoped.waiting.filter(isQuestion),
    confirmCards: scoped.waiting.filter((card) => !isQuestion(card)),
    doingCards: scoped.doing,
    infoCards: scoped.infoCards.filter(isNotice),
    doneTodayCards: scoped.doneToday.slice(0, MOST_RECEIPTS),
    cardMessageIds: snapshot.cardMessageIds
  })
  const rows: Array<ChatRow> = []
  let prevMessage: VeskoraAssistantMessage | undefined
  for (const row of timeline) {
    if (row.kind === "message") {
      const { key, kind, message } = row
      // An empty message only tells the timeline where its cards belong.
      if (!isShown(message)) continue
      rows.push({
        kind,
        key,
        message,
        prevMessage,
        hasLaterActivity: message !== latest,
        isExpanded: expandedIds.has(message.id),
        isGrowing: isGrowing(message, snapshot),
        delivery: deliveryOf(message, input)
      })
      prevMessage = message
      continue
    }
    const { card, key, kind } = row
    const before = rows.at(-1)
    if (kind === "doing") rows.push({ kind, key, card, isQueued: queuedIds.includes(card.id) })
    else if (kind !== "info") rows.push({ kind, key, card })
    else if (before?.kind !== "info_group") {
      rows.push({ kind: "info_group", key: `info-group-${card.id}`, cards: [card] })
    } else rows.splice(-1, 1, { ...before, cards: [...before.cards, card] })
  }
  return rows
}

const snoozedRows = ({ showsSnoozed }: ChatInput, { snoozed }: Scoped): ReadonlyArray<ChatRow> => {
  if (snoozed.length === 0) return []
  const cards = showsSnoozed ? snoozed : []
  return [
    { kind: "snoozed", key: "snoozed", count: snoozed.length, isOpen: showsSnoozed },
    ...cards.map((card) => ({ kind: "confirm", key: `snoozed-${card.id}`, card }) as const)
  ]
}

/** The row that says that the steward is answering, or why the lawyer's last question has no answer. */
const answerRows = (input: ChatInput, { doing, waiting }: Scoped): ReadonlyArray<ChatRow> => {
  const { conversationError, conversationStatus, conversationStepLabel = null } = input.snapshot
  const question = unansweredQuestion(input.snapshot)
  if (conversationStatus === "running") {
    const askedAt = parseAssistantTime(question?.createdAt)?.getTime() ?? null
    return [{ kind: "thinking", key: "thinking", stepLabel: conversationStepLabel, askedAt }]
  }
  if (conversationStatus === "error") {
    return [{ kind: "broken", key: "broken", error: conversationError?.trim() || NOT_ANSWERED }]
  }
  const isBrokenOff = question !== null && deliveryOf(question, input) === "there"
  // The row is left out if a card waits for the lawyer or is in progress.
  return isBrokenOff && waiting.length === 0 && doing.length === 0
    ? [{ kind: "broken", key: "broken", error: null }]
    : []
}

export const chatRows = (input: ChatInput): ReadonlyArray<ChatRow> => {
  const { messages, now, plays, project, snapshot } = input
  const { conversationStatus, leftOut = 0 } = snapshot
  const projectId = project?.id ?? null
  const scoped = scopeAssistantSnapshot(snapshot, projectId)
  const rows: Array<ChatRow> = []
  if (project) rows.push({ kind: "scope", key: "scope", projectTitle: project.title })
  if (messages.length === 0) {
    rows.push({ kind: "lead", key: "lead", runs: assistantLead(snapshot, scoped, projectId, now) })
  }
  rows.push(...conversationRows(input, scoped), ...snoozedRows(input, scoped))
  if (leftOut > 0) rows.push({ kind: "left_out", key: "left-out", count: leftOut })
  rows.push(...answerRows(input, scoped))
  const isAtRest = conversationStatus !== "running" && conversationStatus !== "error"
  if (plays.length > 0 && scoped.waiting.length === 0 && isAtRest) {
    rows.push({ kind: "plays", key: "plays", plays })
  }
  return rows
}

/**
 * Changes with all that moves the cards. A new notice comes first in its group, and an answer that grows at the end of the
 * conversation moves up what stands above it.
 */
export const newsOf = (rows: ReadonlyArray<ChatRow>): string =>
  rows
    .flatMap((row) => {
      if (row.kind === "info_group") return row.cards.map(({ id }) => id)
      return row.kind === "message" ? `${row.key} ${row.message.content.length}` : row.key
    })
    .join()

/** The new rows. A row that has not changed is the same object as in `before`, and is not drawn again. */
export const reusedRows = (
  before: ReadonlyArray<ChatRow>,
  rows: ReadonlyArray<ChatRow>
): ReadonlyArray<ChatRow> => {
  const known = new Map(before.map((row) => [row.key, row]))
  const reused = rows.map((row) => reuseUnchanged(known.get(row.key), row))
  return reused.length === before.length && reused.every((row, index) => row === before[index])
    ? before
    : reused
}

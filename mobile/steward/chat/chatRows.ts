import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import type {
  VeskoraAssistantCard,
  VeskoraAssistantMessage,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { splitStewardRichBlocks } from "../messages/stewardBlocks"
import { assistantLead, type LeadRun, scopeAssistantSnapshot } from "../rules/assistantSummary"
import { parseAssistantTime } from "../rules/assistantTime"
import { isQuestion } from "../rules/kinds/questions"
import { isNotice } from "../rules/noticeGroup"
import { buildStewardTimeline, type StewardMessageRow } from "../timeline/stewardTimeline"

/** What the chat shows, one below the other. A row that says the same is the same object, and is not drawn again. */
export type ChatRow =
  | { readonly kind: "scope"; readonly key: string; readonly projectTitle: string }
  | { readonly kind: "lead"; readonly key: string; readonly runs: ReadonlyArray<LeadRun> }
  | (StewardMessageRow & {
      readonly isExpanded: boolean
      /** More of it is on its way. */
      readonly isGrowing: boolean
      /** Whether the computer has it. */
      readonly delivery: "sending" | "queued" | "there"
    })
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
  /** What the steward has brought besides, and this app could not read. */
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

/** Something that is often asked for. */
export interface PracticeQuickPlay {
  readonly tag: string
  readonly tone: "signal" | "danger"
  readonly label: string
  /** Sent as it stands. */
  readonly prompt: string
}

export interface ChatInput {
  readonly snapshot: VeskoraAssistantSnapshot
  /** Those of earlier days, and then those of the snapshot. */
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

/** The id of a message until the computer's answer contains it. */
const PENDING_ID = "queued-"

/** An answer may be empty, hold only notes for the computer, or begin with a block that is still on its way. */
const saysNothing = (
  { content, handoffResult, patrol, role, routineFinding }: VeskoraAssistantMessage,
  isGrowing: boolean
): boolean =>
  role !== "user" &&
  !patrol &&
  !routineFinding &&
  !handoffResult &&
  /^\s*(?:`|$)/.test(content) &&
  splitStewardRichBlocks(content, { isGrowing }).length === 0

export const chatRows = (input: ChatInput): ReadonlyArray<ChatRow> => {
  const { expandedIds, messages, now, plays, project, queuedIds, showsSnoozed, snapshot } = input
  const isRunning = snapshot.conversationStatus === "running"
  const newest = messages.at(-1)
  const isGrowing = (message: VeskoraAssistantMessage) => isRunning && message === newest
  const projectId = project?.id ?? null
  const scoped = scopeAssistantSnapshot(snapshot, projectId)
  const { doing, waiting } = scoped
  const deliveryOf = ({ id }: VeskoraAssistantMessage) => {
    if (queuedIds.includes(id)) return "queued"
    return id.startsWith(PENDING_ID) ? "sending" : "there"
  }

  const last = messages.findLast((message) => !saysNothing(message, isGrowing(message)))
  const rows: Array<ChatRow> = []
  if (project) rows.push({ kind: "scope", key: "scope", projectTitle: project.title })
  if (messages.length === 0) {
    rows.push({ kind: "lead", key: "lead", runs: assistantLead(snapshot, scoped, projectId, now) })
  }
  const timeline = buildStewardTimeline({
    messages,
    askCards: waiting.filter(isQuestion),
    confirmCards: waiting.filter((card) => !isQuestion(card)),
    doingCards: doing,
    infoCards: scoped.infoCards.filter(isNotice),
    doneTodayCards: scoped.doneToday.slice(0, MOST_RECEIPTS),
    cardMessageIds: snapshot.cardMessageIds
  })
  for (const row of timeline) {
    const before = rows.at(-1)
    switch (row.kind) {
      case "message": {
        const { message } = row
        // It still holds the place of its cards.
        if (saysNothing(message, isGrowing(message))) break
        rows.push({
          ...row,
          isExpanded: expandedIds.has(message.id),
          isGrowing: isGrowing(message),
          delivery: deliveryOf(message)
        })
        break
      }
      case "info":
        if (before?.kind === "info_group") {
          rows.splice(-1, 1, { ...before, cards: [...before.cards, row.card] })
        } else rows.push({ kind: "info_group", key: `info-group-${row.card.id}`, cards: [row.card] })
        break
      case "doing":
        rows.push({ kind: "doing", key: row.key, card: row.card, isQueued: queuedIds.includes(row.card.id) })
        break
      default:
        rows.push({ kind: row.kind, key: row.key, card: row.card })
    }
  }
  if (scoped.snoozed.length > 0) {
    rows.push({ kind: "snoozed", key: "snoozed", count: scoped.snoozed.length, isOpen: showsSnoozed })
    if (showsSnoozed) {
      for (const card of scoped.snoozed) rows.push({ kind: "confirm", key: `snoozed-${card.id}`, card })
    }
  }

  const { leftOut = 0 } = snapshot
  if (leftOut > 0) rows.push({ kind: "left_out", key: "left-out", count: leftOut })

  const isUnanswered = last?.role === "user" && !last.patrol
  // An answer may be nothing but a card. Once the lawyer has decided on it, she must not be told that there was no answer.
  const isOnlyCard =
    newest !== undefined &&
    newest !== last &&
    (timeline.at(-1)?.kind !== "message" || Object.values(snapshot.cardMessageIds ?? {}).includes(newest.id))
  const hasFailed = snapshot.conversationStatus === "error"
  if (isRunning) {
    const askedAt = isUnanswered ? (parseAssistantTime(last.createdAt)?.getTime() ?? null) : null
    const stepLabel = snapshot.conversationStepLabel ?? null
    rows.push({ kind: "thinking", key: "thinking", stepLabel, askedAt })
  } else if (hasFailed) {
    const error = snapshot.conversationError?.trim() || NOT_ANSWERED
    rows.push({ kind: "broken", key: "broken", error })
  } else if (
    isUnanswered &&
    !isOnlyCard &&
    deliveryOf(last) === "there" &&
    waiting.length === 0 &&
    doing.length === 0
  ) {
    rows.push({ kind: "broken", key: "broken", error: null })
  }
  if (plays.length > 0 && waiting.length === 0 && !isRunning && !hasFailed) {
    rows.push({ kind: "plays", key: "plays", plays })
  }
  return rows
}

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

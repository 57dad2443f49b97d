import type { VeskoraAssistantDecision } from "@quarnix/contracts/product/assistantMethods"
import type {
  VeskoraAssistantCard,
  VeskoraAssistantMessage,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { fieldsOf } from "@quarnix/shared/jsonFields"
import { CLOCKS_DIFFER_MS } from "../../connection/moments"
import type { OperationInput, OperationReply } from "../../mailbox/commands/operation"
import type { Decision } from "../../mailbox/decision"
import { headlineText } from "../rules/assistantCardView"
import { cleanStewardCardTitle } from "../rules/cardTitle"
import { entriesOf, textOf, wordsOf } from "../rules/payload"
import { isOnlyVerb } from "../rules/receiptLabel"
import { applyDecidedCard, findAssistantCard } from "./applyDecidedCard"

/** What a screen shows of one steward. */
export interface ShownAssistant {
  readonly snapshot: VeskoraAssistantSnapshot
  /** The cards and messages whose decision or text waits until the computer can be reached. */
  readonly queuedIds: ReadonlyArray<string>
}

const STATUS_AFTER: Readonly<Record<Exclude<VeskoraAssistantDecision, "undo">, string>> = {
  approve: "executing",
  retry: "executing",
  dismiss: "dismissed",
  snooze: "snoozed"
}

/** The card's new case, if the lawyer chose another one than the steward proposed. */
const movedTo = (
  { payload, projectId }: VeskoraAssistantCard,
  patch: OperationInput<"assistant.decide">["patch"]
): Partial<VeskoraAssistantCard> => {
  const chosen = patch?.triageProjectId ?? patch?.projectId
  if (chosen === undefined || chosen === projectId) return {}
  const candidate = entriesOf(fieldsOf(payload)["candidates"]).find((each) => each["projectId"] === chosen)
  return { projectId: chosen, projectTitle: wordsOf(candidate?.["title"]) || null }
}

const decided = (
  card: VeskoraAssistantCard,
  decision: keyof typeof STATUS_AFTER,
  patch: OperationInput<"assistant.decide">["patch"]
): VeskoraAssistantCard => ({
  ...card,
  ...movedTo(card, patch),
  status: STATUS_AFTER[decision],
  ...(patch?.snoozeUntil !== undefined && { snoozedUntil: patch.snoozeUntil })
})

/** A card that is to be taken back stays in its place until the computer has done so, and says what is taken back. */
const withUndo = (snapshot: VeskoraAssistantSnapshot, cardId: string): VeskoraAssistantSnapshot => ({
  ...snapshot,
  doneToday: snapshot.doneToday.map((card) => {
    if (card.id !== cardId) return card
    const result = textOf(card.result?.summary, "已办")
    const done = isOnlyVerb(result) ? `${result} ${cleanStewardCardTitle(headlineText(card))}`.trim() : result
    return { ...card, result: { summary: `${done}，待撤销`, canUndo: false } }
  })
})

const withCard = (
  { queuedIds, snapshot }: ShownAssistant,
  decision: Decision,
  input: OperationInput<"assistant.decide">
): ShownAssistant => {
  const known = findAssistantCard(snapshot, input.cardId)
  const { card } = (decision.reply ?? {}) as Partial<OperationReply<"assistant.decide">>
  // The steward has changed the card since this decision: the new version needs a decision of its own.
  if ((known?.version ?? 0) > (card?.version ?? input.version)) return { queuedIds, snapshot }
  const shown = () => {
    if (card !== undefined) return applyDecidedCard(snapshot, card)
    if (input.decision === "undo") return withUndo(snapshot, input.cardId)
    return known ? applyDecidedCard(snapshot, decided(known, input.decision, input.patch)) : snapshot
  }
  return {
    snapshot: shown(),
    queuedIds: decision.isQueued ? [...queuedIds, input.cardId] : queuedIds
  }
}

/** `arrived` are the computer's messages in which earlier prompts were found. */
const withPrompt = (
  { queuedIds, snapshot }: ShownAssistant,
  { decidedAt, id, isQueued, payload }: Extract<Decision, { readonly op: "assistant.sendPrompt" }>,
  arrived: Set<string>,
  aheadMs: number
): ShownAssistant => {
  const { text } = payload
  const isSame = ({ content, createdAt, role }: VeskoraAssistantMessage) =>
    role === "user" &&
    content.trim() === text.trim() &&
    // A message whose time cannot be read is taken for the one that was sent.
    !(Date.parse(createdAt) < Date.parse(decidedAt) + aheadMs - CLOCKS_DIFFER_MS)
  const there = snapshot.messages?.find((message) => isSame(message) && !arrived.has(message.id))
  if (there !== undefined) {
    arrived.add(there.id)
    return { queuedIds, snapshot }
  }
  const message = { id: `queued-${id}`, role: "user", content: text, createdAt: decidedAt }
  arrived.add(message.id)
  return {
    snapshot: { ...snapshot, messages: [...(snapshot.messages ?? []), message] },
    queuedIds: isQueued ? [...queuedIds, message.id] : queuedIds
  }
}

/**
 * Applies the lawyer's later decisions to the steward's last answer, oldest first. `aheadMs` says how far the computer's clock is
 * ahead of the phone's.
 */
export const withDecisions = (
  snapshot: VeskoraAssistantSnapshot,
  decisions: ReadonlyArray<Decision>,
  aheadMs = 0
): ShownAssistant => {
  const arrived = new Set<string>()
  return decisions.reduce<ShownAssistant>(
    (shown, decision) => {
      if (decision.op === "assistant.sendPrompt") return withPrompt(shown, decision, arrived, aheadMs)
      // A card that the computer is asked about right now stays where it is, with all that was chosen on it.
      if (decision.doneAt === null && !decision.isQueued) return shown
      if (decision.op === "assistant.decide") {
        return withCard(shown, decision, decision.payload)
      }
      if (decision.op === "assistant.answer") {
        return withCard(shown, decision, { ...decision.payload, decision: "approve" })
      }
      return shown
    },
    { snapshot, queuedIds: [] }
  )
}

import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { isSameLocalDay, parseAssistantTime } from "./assistantTime"
import { textOf } from "./payload"

type ScopedList = "waiting" | "doing" | "doneToday" | "infoCards" | "snoozed" | "routines"

type ScopedAssistant = Required<Pick<VeskoraAssistantSnapshot, ScopedList>>

/** The part of a snapshot that concerns one case, or all of it if no case is given. Routines belong to no case. */
export const scopeAssistantSnapshot = (
  { doing, doneToday, infoCards = [], routines, snoozed = [], waiting }: VeskoraAssistantSnapshot,
  projectId: string | null
): ScopedAssistant => {
  if (projectId === null) return { waiting, doing, doneToday, infoCards, snoozed, routines }
  const own = (cards: typeof waiting) => cards.filter((card) => card.projectId === projectId)
  return {
    waiting: own(waiting),
    doing: own(doing),
    doneToday: own(doneToday),
    infoCards: own(infoCards),
    snoozed: own(snoozed),
    routines: []
  }
}

export type LeadRun = { readonly text: string; readonly strong?: true }

/** How things stand, in one sentence. */
export const assistantLead = (
  { patrolSummary }: VeskoraAssistantSnapshot,
  { doing, waiting }: Pick<ScopedAssistant, "doing" | "waiting">,
  projectId: string | null,
  now: number
): ReadonlyArray<LeadRun> => {
  const counted = (before: string, count: number, after: string): ReadonlyArray<LeadRun> => [
    { text: before },
    { text: `${count} 件`, strong: true },
    { text: after }
  ]
  if (projectId !== null) {
    if (waiting.length > 0) {
      const also = doing.length > 0 ? `等你点头，在办 ${doing.length} 件。` : "等你点头。"
      return counted("这个案子有 ", waiting.length, also)
    }
    if (doing.length > 0) return counted("这个案子有 ", doing.length, "在办。")
    return [{ text: "这个案子眼下没有要你点头的事。" }]
  }
  const summary = textOf(patrolSummary?.text)
  if (summary !== "" && isSameLocalDay(parseAssistantTime(patrolSummary?.at), now)) return [{ text: summary }]
  return waiting.length > 0 ? counted("有 ", waiting.length, "等你点头。") : [{ text: "都处理完了。" }]
}

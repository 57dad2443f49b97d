import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { type AnyOperation, isApproval, type OperationReply } from "../commands/callComputer"
import { isEventOf, isTaskOf } from "./madeDates"

/** Dates and to-dos as a computer lists them. */
export type ListedDates = Pick<VeskoraWorkbenchSnapshot, "events" | "tasks">

/** The id of the date or to-do that an operation ticks or opens again. Null for other operations. */
export const tickedIdOf = ({ op, payload }: AnyOperation): string | null => {
  if (op === "workbench.completeTask") return payload.taskId
  return op === "workbench.completeEvent" ? payload.eventId : null
}

type CarriedOut = AnyOperation & { readonly reply?: unknown }

/** Whether a computer's list shows a change of the workbench that it has carried out. True for all other operations. */
export const isListedIn = ({ events, tasks }: ListedDates, { op, payload, reply }: CarriedOut): boolean => {
  switch (op) {
    case "workbench.createTask": {
      const { taskId } = (reply ?? {}) as Partial<OperationReply<typeof op>>
      const isMade = isTaskOf(payload)
      // The same to-do may have been done before, and be needed again.
      return tasks.some((task) => task.taskId === taskId || (task.status !== "done" && isMade(task)))
    }
    case "workbench.createEvent": {
      const { eventId } = (reply ?? {}) as Partial<OperationReply<typeof op>>
      const isMade = isEventOf(payload)
      return events.some((event) => event.eventId === eventId || isMade(event))
    }
    // Some computers no longer list what is done.
    case "workbench.completeTask":
      return (
        payload.completed !==
        tasks.some(({ status, taskId }) => taskId === payload.taskId && status !== "done")
      )
    case "workbench.completeEvent":
      return (
        payload.completed !==
        events.some(({ completedAt, eventId }) => eventId === payload.eventId && !completedAt)
      )
    default:
      return true
  }
}

/** The kinds of the steward's cards that change the calendar. */
const CALENDAR_CARDS = new Set(["deadline_add", "schedule_change"])

/** Whether the lawyer has let the steward change the calendar with a card, or has taken that back. */
export const changesCalendar = ({ op, payload, reply }: CarriedOut): boolean =>
  op === "assistant.decide" &&
  (isApproval(payload) || payload.decision === "undo") &&
  CALENDAR_CARDS.has((reply as OperationReply<typeof op> | undefined)?.card?.kind ?? "")

/** Whether the steward still worked on a card when its computer answered the decision. */
export const isUnderWay = ({ reply }: CarriedOut): boolean =>
  (reply as Partial<OperationReply<"assistant.decide">> | undefined)?.card?.status === "executing"

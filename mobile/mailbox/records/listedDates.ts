import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import type { AnyOperation, OperationReply } from "../commands/operation"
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

import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import type { OperationInput } from "../../mailbox/commands/callComputer"
import type { Decision } from "../../mailbox/decisions"

type Created<Operation extends "workbench.createEvent" | "workbench.createTask"> = OperationInput<Operation>

/** The dates and to-dos as they will be once the computer has done what was decided. */
export const withDecisions = (
  snapshot: VeskoraWorkbenchSnapshot,
  decisions: ReadonlyArray<Decision>
): VeskoraWorkbenchSnapshot => decisions.reduce(withDecision, snapshot)

const withDecision = (
  snapshot: VeskoraWorkbenchSnapshot,
  { id, op, payload }: Decision
): VeskoraWorkbenchSnapshot => {
  const { events, tasks } = snapshot
  switch (op) {
    case "workbench.completeTask": {
      const { completed, taskId } = payload as OperationInput<typeof op>
      return {
        ...snapshot,
        tasks: tasks.map((task) => {
          if (task.taskId !== taskId || (task.status === "done") === completed) return task
          return { ...task, status: completed ? "done" : "open" }
        })
      }
    }
    case "workbench.completeEvent": {
      const { completed, eventId } = payload as OperationInput<typeof op>
      return {
        ...snapshot,
        events: events.map((event) =>
          event.eventId === eventId
            ? { ...event, completedAt: completed ? event.completedAt || "pending" : null }
            : event
        )
      }
    }
    case "workbench.createTask": {
      const { dueOn, projectId, title } = payload as Created<typeof op>
      return { ...snapshot, tasks: [...tasks, { taskId: id, projectId, title, dueOn, status: "open" }] }
    }
    case "workbench.createEvent": {
      const { allDay, date, kind, location, projectId, time, title } = payload as Created<typeof op>
      const startsAt = time === null ? date : `${date}T${time}`
      return {
        ...snapshot,
        events: [
          ...events,
          { key: id, eventId: id, title, kind, projectId, startsAt, allDay, location, readOnly: true }
        ]
      }
    }
    default:
      return snapshot
  }
}

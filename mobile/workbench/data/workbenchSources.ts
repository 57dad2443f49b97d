import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import type { Decision } from "../../mailbox/decisions"
import { isEventOf, isTaskOf, startOf } from "../../mailbox/records/madeDates"

/** The title of a case, by its id. */
type TitleOf = (projectId: string) => string | null

/** The dates and to-dos as they will be once the computer has done what was decided. */
export const withDecisions = (
  snapshot: VeskoraWorkbenchSnapshot,
  decisions: ReadonlyArray<Decision>,
  titleOf: TitleOf = () => null
): VeskoraWorkbenchSnapshot =>
  decisions.reduce((before, decision) => withDecision(before, decision, titleOf), snapshot)

const withDecision = (
  snapshot: VeskoraWorkbenchSnapshot,
  { id, op, payload }: Decision,
  titleOf: TitleOf
): VeskoraWorkbenchSnapshot => {
  const { events, tasks } = snapshot
  switch (op) {
    case "workbench.completeTask": {
      const { completed, taskId } = payload
      return {
        ...snapshot,
        tasks: tasks.map((task) => {
          if (task.taskId !== taskId || (task.status === "done") === completed) return task
          return { ...task, status: completed ? "done" : "open" }
        })
      }
    }
    case "workbench.completeEvent": {
      const { completed, eventId } = payload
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
      const { dueOn, projectId, title } = payload
      // The computer may have created this to-do already, and it must not be shown twice. A to-do that is done does not count,
      // because the same one may be needed again.
      const isMade = isTaskOf(payload)
      if (tasks.some((task) => task.status !== "done" && isMade(task))) return snapshot
      const projectTitle = titleOf(projectId)
      const task = { projectId, projectTitle, taskId: id, title, dueOn, status: "open" }
      return { ...snapshot, tasks: [...tasks, task] }
    }
    case "workbench.createEvent": {
      const { allDay, kind, location, projectId, title } = payload
      const startsAt = startOf(payload)
      if (events.some(isEventOf(payload))) return snapshot
      const ofCase = { projectId, projectTitle: projectId && titleOf(projectId) }
      const event = { key: id, eventId: id, title, kind, startsAt, allDay, location, readOnly: true }
      return { ...snapshot, events: [...events, { ...ofCase, ...event }] }
    }
    default:
      return snapshot
  }
}

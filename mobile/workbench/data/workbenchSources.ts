import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import type { Decision } from "../../mailbox/decision"
import { isListedIn, type ListedDates } from "../../mailbox/records/listedDates"
import { startOf } from "../../mailbox/records/madeDates"

/** The title of a case, by its id. */
type TitleOf = (projectId: string) => string | null

/** Gives the date or to-do that was ticked, as its computer listed it before. */
type ListedBefore = (tick: Decision) => ListedDates | undefined

/** The dates and to-dos as they will be once the computer has done what was decided. */
export const withDecisions = (
  snapshot: VeskoraWorkbenchSnapshot,
  decisions: ReadonlyArray<Decision>,
  titleOf: TitleOf = () => null,
  listedBefore: ListedBefore = () => undefined
): VeskoraWorkbenchSnapshot =>
  decisions.reduce((before, decision) => withDecision(before, decision, titleOf, listedBefore), snapshot)

/** The dates and to-dos of a list, and those that only an earlier list has. */
const withMissing = (
  { events, tasks }: ListedDates,
  before: ListedDates = { events: [], tasks: [] }
): ListedDates => ({
  events: [
    ...events,
    ...before.events.filter(({ eventId }) => !events.some((each) => each.eventId === eventId))
  ],
  tasks: [...tasks, ...before.tasks.filter(({ taskId }) => !tasks.some((each) => each.taskId === taskId))]
})

const withDecision = (
  snapshot: VeskoraWorkbenchSnapshot,
  decision: Decision,
  titleOf: TitleOf,
  listedBefore: ListedBefore
): VeskoraWorkbenchSnapshot => {
  const { id, op, payload } = decision
  const isOpened = "completed" in payload && !payload.completed
  const { events, tasks } = isOpened ? withMissing(snapshot, listedBefore(decision)) : snapshot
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
      // The computer may have created this to-do already, and it must not be shown twice.
      if (isListedIn(snapshot, decision)) return snapshot
      const projectTitle = titleOf(projectId)
      const task = { projectId, projectTitle, taskId: id, title, dueOn, status: "open" }
      return { ...snapshot, tasks: [...tasks, task] }
    }
    case "workbench.createEvent": {
      const { allDay, kind, location, projectId, title } = payload
      const startsAt = startOf(payload)
      if (isListedIn(snapshot, decision)) return snapshot
      const ofCase = { projectId, projectTitle: projectId && titleOf(projectId) }
      const event = { key: id, eventId: id, title, kind, startsAt, allDay, location, readOnly: true }
      return { ...snapshot, events: [...events, { ...ofCase, ...event }] }
    }
    default:
      return snapshot
  }
}

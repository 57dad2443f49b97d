import type { VeskoraWorkbenchEvent, VeskoraWorkbenchTask } from "@quarnix/contracts/product/workbenchMethods"
import { writtenDate } from "../../theme/time/calendarDate"
import { isBegunAt } from "../../theme/time/clockTime"
import type { OperationInput } from "../commands/operation"

// A computer gives a new hearing or to-do an id of its own. So the phone finds what it has entered by title, case and date.

type NewEvent = OperationInput<"workbench.createEvent">

/** The start of an event in the computers' format: "2026-03-02T09:30", or "2026-03-02" without a time. */
export const startOf = ({ date, time }: NewEvent): string => (time === null ? date : `${date}T${time}`)

export const isTaskOf =
  ({ dueOn, projectId, title }: OperationInput<"workbench.createTask">) =>
  (task: VeskoraWorkbenchTask): boolean =>
    task.title === title && task.projectId === projectId && writtenDate(task.dueOn) === dueOn

export const isEventOf =
  (entered: NewEvent) =>
  (event: VeskoraWorkbenchEvent): boolean =>
    event.title === entered.title &&
    (event.projectId || null) === entered.projectId &&
    // Two courts may have summoned the lawyer for the same time.
    (event.location ?? "").trim() === entered.location &&
    isBegunAt(event.startsAt, startOf(entered))

import type { VeskoraWorkbenchEvent, VeskoraWorkbenchTask } from "@quarnix/contracts/product/workbenchMethods"
import { writtenDate } from "../../theme/time/calendarDate"
import { isBegunAt } from "../../theme/time/clockTime"
import type { OperationInput } from "../commands/callComputer"

// A computer gives what it makes an id of its own. So what was entered is known again by what it says.

export const isTaskOf =
  ({ dueOn, projectId, title }: OperationInput<"workbench.createTask">) =>
  (task: VeskoraWorkbenchTask): boolean =>
    task.title === title && task.projectId === projectId && writtenDate(task.dueOn) === dueOn

export const isEventOf =
  ({ date, location, projectId, time, title }: OperationInput<"workbench.createEvent">) =>
  (event: VeskoraWorkbenchEvent): boolean =>
    event.title === title &&
    (event.projectId || null) === projectId &&
    // Two courts may have asked for her at one time.
    (event.location ?? "").trim() === location &&
    isBegunAt(event.startsAt, time === null ? date : `${date}T${time}`)

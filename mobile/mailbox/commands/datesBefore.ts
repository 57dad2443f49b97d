import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { latestAnswer } from "../../connection/cachedQuery"
import { isListedIn } from "../records/listedDates"
import { workbenchOf } from "../records/workbenchAnswers"
import { refuseIfTooOld } from "./callComputer"
import { type AnyOperation, operationOf } from "./operation"
import { isTick, type QueuedOfflineCommand } from "./queuedCommand"

/** How long a tick counts as wanted. After that, the lawyer or somebody at the computer may have decided otherwise. */
const LONGEST_SURE_MS = 24 * 60 * 60_000

/** A tick that has waited so long that it goes out only if the lawyer still wants it. */
export const isOldTick = (command: QueuedOfflineCommand, now: number): boolean =>
  isTick(command) && now - Date.parse(command.createdAt) > LONGEST_SURE_MS

/** Whether only the computer's list tells what to do with a tick: nobody has heard its answer, or it is old. */
export const isDoubtfulTick = (command: QueuedOfflineCommand, now: number): boolean =>
  isTick(command) && (command.isAsked === true || isOldTick(command, now))

/** Whether dates and to-dos stand as a command wants them. A list may leave out what was done long ago. */
const isIn = (listed: VeskoraWorkbenchSnapshot, wanted: AnyOperation): boolean => {
  const { op, payload } = wanted
  switch (op) {
    case "workbench.completeTask":
      return listed.tasks.some(
        ({ status, taskId }) => taskId === payload.taskId && (status === "done") === payload.completed
      )
    case "workbench.completeEvent":
      return listed.events.some(
        ({ completedAt, eventId }) =>
          eventId === payload.eventId && Boolean(completedAt) === payload.completed
      )
    case "workbench.createTask":
    case "workbench.createEvent":
      return isListedIn(listed, wanted)
    default:
      return false
  }
}

/**
 * Checks whether a computer has carried out a command that it never answered. Its list of dates has to tell, because ticks have
 * no id that the computer would recognize, and no date may be entered twice. Null while the list can't be loaded.
 */
export const lookAtDates = async (command: QueuedOfflineCommand): Promise<"there" | "missing" | null> => {
  if (!command.op.startsWith("workbench.")) return "missing"
  refuseIfTooOld(command.environmentId, command.op)
  const answer = await latestAnswer(workbenchOf(EnvironmentId.make(command.environmentId)))
  if (answer === null) return null
  return isIn(answer, operationOf(command)) ? "there" : "missing"
}

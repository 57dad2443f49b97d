import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { latestAnswers } from "../../connection/cachedQuery"
import { workbenchOf } from "../records/workbenchAnswers"
import type { AnyOperation } from "./callComputer"
import type { QueuedOfflineCommand } from "./commandOutbox"

/** After that the lawyer, or somebody at the computer, may have decided otherwise. */
const LONGEST_SURE_MS = 24 * 60 * 60_000

const isTick = ({ op }: QueuedOfflineCommand): boolean =>
  op === "workbench.completeTask" || op === "workbench.completeEvent"

/** A tick that has waited so long that it goes out only if the lawyer still wants it. */
export const isOldTick = (command: QueuedOfflineCommand, now: number): boolean =>
  isTick(command) && now - Date.parse(command.createdAt) > LONGEST_SURE_MS

/** Whether only the computer's list tells what to do with a tick: nobody has heard its answer, or it is old. */
export const isDoubtfulTick = (command: QueuedOfflineCommand, now: number): boolean =>
  isTick(command) && (command.isAsked === true || isOldTick(command, now))

/**
 * What has become of a tick whose answer nobody heard. Ticks carry no id by which a computer would know them again, so
 * its list tells whether it is there. Null while the computer does not show it.
 */
export const lookAtTick = async (command: QueuedOfflineCommand): Promise<"there" | "missing" | null> => {
  const { op, payload } = command as AnyOperation
  if (op !== "workbench.completeTask" && op !== "workbench.completeEvent") return "missing"
  const cell = workbenchOf(EnvironmentId.make(command.environmentId))
  await latestAnswers([cell])
  const { answer, isFromCache } = appAtomRegistry.get(cell)
  if (answer === null || isFromCache) return null
  // The list may leave out what was done long ago. The computer knows it all the same.
  const listed =
    "taskId" in payload
      ? answer.tasks.flatMap(({ status, taskId }) => (taskId === payload.taskId ? [status === "done"] : []))
      : answer.events.flatMap((event) =>
          event.eventId === payload.eventId ? [Boolean(event.completedAt)] : []
        )
  return listed.includes(payload.completed) ? "there" : "missing"
}

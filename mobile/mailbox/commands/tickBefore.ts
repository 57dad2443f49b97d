import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { latestAnswers } from "../../connection/cachedQuery"
import { momentLabel } from "../../theme/time/momentLabel"
import { workbenchOf } from "../records/workbenchAnswers"
import type { AnyOperation } from "./callComputer"
import type { QueuedOfflineCommand, Refusal } from "./commandOutbox"

/** After that the lawyer, or somebody at the computer, may have decided otherwise. */
const LONGEST_SURE_MS = 24 * 60 * 60_000

/**
 * What has become of a tick whose answer nobody heard. Ticks carry no id by which a computer would know them again, so
 * its list tells whether it is there. Null while the computer does not show it.
 */
export const lookAtTick = async (
  command: QueuedOfflineCommand,
  now: number
): Promise<"there" | "missing" | Refusal | null> => {
  const { op, payload } = command as AnyOperation
  if (op !== "workbench.completeTask" && op !== "workbench.completeEvent") return "missing"
  const cell = workbenchOf(EnvironmentId.make(command.environmentId))
  await latestAnswers([cell])
  const { answer, isFromCache } = appAtomRegistry.get(cell)
  if (answer === null || isFromCache) return null
  const { events, tasks } = answer
  const items = [
    ...tasks.map((task) => ({ ...task, id: task.taskId, isDone: task.status === "done" })),
    ...events.map((event) => ({ ...event, id: event.eventId, isDone: Boolean(event.completedAt) }))
  ]
  const id = "taskId" in payload ? payload.taskId : payload.eventId
  const item = items.find((each) => each.id === id)
  // The list may leave out what was done long ago. The computer knows it all the same.
  if (item === undefined) return "missing"
  if (item.isDone === payload.completed) return "there"
  if (now - Date.parse(command.createdAt) <= LONGEST_SURE_MS) return "missing"
  const [when, did] = [momentLabel(command.createdAt, now), payload.completed ? "标记完成" : "重新打开"]
  return { reason: `「${item.title}」${when}${did}过，电脑没有收到。`, isLate: true }
}

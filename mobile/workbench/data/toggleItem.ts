import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { onceAtATime } from "../../connection/underWay"
import { decide, type Decided } from "../../mailbox/decisions"
import { workbenchOf } from "../../mailbox/records/workbenchAnswers"
import type { WorkbenchItem } from "../rules/workbenchItems"

type Toggled = Decided<"workbench.completeEvent" | "workbench.completeTask">

const NOT_NOW: Toggled = { ok: false, message: "这条现在不能勾选" }

const setCompleted = (
  { environmentId, eventId, taskId }: WorkbenchItem,
  completed: boolean
): Promise<Toggled> | Toggled => {
  if (eventId !== null) {
    return decide({ environmentId, op: "workbench.completeEvent", payload: { eventId, completed } })
  }
  return taskId === null
    ? { ok: false, message: "这条没有可操作的编号" }
    : decide({ environmentId, op: "workbench.completeTask", payload: { taskId, completed } })
}

/** Ticks an item, or opens it again. Null for a second touch, before the first has been answered. */
export const toggleItem = (item: WorkbenchItem): Promise<Toggled | null> =>
  onceAtATime(`workbench:${item.id}`, async () => {
    if (!item.checkable) return NOT_NOW
    const toggled = await setCompleted(item, !item.completed)
    // Also after a refusal: what the lawyer saw may have been out of date.
    if (!toggled.ok || toggled.reply !== null) appAtomRegistry.refresh(workbenchOf(item.environmentId))
    return toggled
  })

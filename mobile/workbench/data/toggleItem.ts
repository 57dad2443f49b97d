import { onceAtATime } from "../../connection/underWay"
import { decide, type Decided } from "../../mailbox/decisions"
import type { WorkbenchItem } from "../rules/workbenchItems"

type Toggled = Decided<"workbench.completeEvent" | "workbench.completeTask">

const NOT_NOW: Toggled = { ok: false, message: "这条现在不能勾选" }

const setCompleted = (
  { environmentId, eventId, taskId, title }: WorkbenchItem,
  completed: boolean
): Promise<Toggled> | Toggled => {
  if (eventId !== null) {
    return decide({ environmentId, op: "workbench.completeEvent", payload: { eventId, completed }, title })
  }
  return taskId === null
    ? { ok: false, message: "这条没有可操作的编号" }
    : decide({ environmentId, op: "workbench.completeTask", payload: { taskId, completed }, title })
}

/** Ticks an item, or opens it again. Null for a second touch, before the first has been answered. */
export const toggleItem = (item: WorkbenchItem): Promise<Toggled | null> =>
  onceAtATime(`workbench:${item.id}`, async () =>
    item.checkable ? setCompleted(item, !item.completed) : NOT_NOW
  )

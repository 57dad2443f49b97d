import { onceAtATime } from "../../connection/underWay"
import { decide, type Decided } from "../../mailbox/decide"
import type { WorkbenchItem } from "../rules/workbenchItems"

type Toggled = Decided<"workbench.completeEvent" | "workbench.completeTask">

const NOT_NOW: Toggled = { ok: false, message: "这条现在不能勾选" }

const setCompleted = (
  { environmentId, eventId, taskId, title }: WorkbenchItem,
  completed: boolean,
  onKept: () => void
): Promise<Toggled> | Toggled => {
  if (eventId !== null) {
    const payload = { eventId, completed }
    return decide({ environmentId, op: "workbench.completeEvent", payload, title, onKept })
  }
  return taskId === null
    ? { ok: false, message: "这条没有可操作的编号" }
    : decide({ environmentId, op: "workbench.completeTask", payload: { taskId, completed }, title, onKept })
}

/**
 * Ticks an item, or opens it again. `onKept` is called before any screen shows it. Null for a second touch, before the first
 * has been answered.
 */
export const toggleItem = (item: WorkbenchItem, onKept: () => void): Promise<Toggled | null> =>
  onceAtATime(`workbench:${item.id}`, async () =>
    // The computer may have gone since it was asked to tick the item. Taking that back then waits behind the tick.
    item.checkable || item.completed ? setCompleted(item, !item.completed, onKept) : NOT_NOW
  )

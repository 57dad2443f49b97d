import { showAlert } from "../../platform/screen/alerts"
import type { Ticked } from "../rules/toDo"
import type { WorkbenchItem } from "../rules/workbenchItems"
import { toggleItem } from "./toggleItem"

/** How long a tick can be taken back in its row. */
export const WORKBENCH_UNDO_MS = 5000

/** Ticks items, and offers for some seconds to take the last tick back. */
export const createTicking = (show: (ticked: Ticked) => void) => {
  const underWay = new Map<string, WorkbenchItem>()
  /** What was ticked last, and can be taken back. */
  let ticked: WorkbenchItem | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  const publish = () =>
    show({
      kept: new Map(ticked === null ? underWay : [...underWay, [ticked.id, ticked]]),
      undoId: ticked?.id ?? null
    })

  const offerUndo = (item: WorkbenchItem | null) => {
    clearTimeout(timer)
    ticked = item
    if (item !== null) timer = setTimeout(() => (offerUndo(null), publish()), WORKBENCH_UNDO_MS)
  }

  return {
    toggle: async (item: WorkbenchItem): Promise<void> => {
      // A second touch, before the first has been answered.
      if (underWay.has(item.id)) return
      const touched = { ...item, completed: !item.completed, countdown: null }
      underWay.set(item.id, touched)
      offerUndo(null)
      const toggled = await toggleItem(item, publish)
      underWay.delete(item.id)
      if (toggled?.ok === true && touched.completed) offerUndo(touched)
      publish()
      if (toggled?.ok === false) showAlert(toggled.title ?? "没有成功", toggled.message, [{ text: "好" }])
    },
    end: () => clearTimeout(timer)
  }
}

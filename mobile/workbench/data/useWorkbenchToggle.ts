import { useEffect, useRef, useState } from "react"
import { showAlert } from "../../platform/screen/alerts"
import type { WorkbenchItem } from "../rules/workbenchItems"
import { toggleItem } from "./toggleItem"

/** So long a tick can be taken back where it was made. */
export const WORKBENCH_UNDO_MS = 5000

export interface WorkbenchToggle {
  /** Stays in its place although it is done. */
  readonly keptId: string | null
  /** Offers to be taken back. */
  readonly undoId: string | null
  readonly onToggle: (item: WorkbenchItem) => void
}

/** Ticking, with some time to think again. Each screen has its own. */
export const useWorkbenchToggle = (): WorkbenchToggle => {
  const [kept, setKept] = useState<{ readonly id: string; readonly isDone: boolean } | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])

  const onToggle = async (item: WorkbenchItem) => {
    clearTimeout(timer.current)
    setKept({ id: item.id, isDone: false })
    const toggled = await toggleItem(item)
    // A second touch before the first has worked.
    if (toggled === null) return
    if (!toggled.ok) showAlert("没有成功", toggled.message, [{ text: "好" }])
    if (!toggled.ok || item.completed) {
      setKept((now) => (now?.id === item.id ? null : now))
      return
    }
    setKept({ id: item.id, isDone: true })
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setKept(null), WORKBENCH_UNDO_MS)
  }
  return {
    keptId: kept?.id ?? null,
    undoId: kept?.isDone === true ? kept.id : null,
    onToggle: (item) => void onToggle(item)
  }
}

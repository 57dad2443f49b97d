import { useEffect, useState } from "react"
import { NOTHING_TICKED, type Ticked } from "../rules/toDo"
import type { WorkbenchItem } from "../rules/workbenchItems"
import { createTicking } from "./ticking"

export interface WorkbenchToggle extends Ticked {
  readonly onToggle: (item: WorkbenchItem) => void
}

/** Ticks to-dos, and remembers the last one so that it can be undone. Each screen has its own state. */
export const useWorkbenchToggle = (): WorkbenchToggle => {
  const [ticked, setTicked] = useState(NOTHING_TICKED)
  const [{ end, toggle }] = useState(() => createTicking(setTicked))
  useEffect(() => end, [end])
  return { ...ticked, onToggle: (item) => void toggle(item) }
}

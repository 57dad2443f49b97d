import type { WorkbenchToggle } from "../data/useWorkbenchToggle"
import type { WorkbenchItem } from "../rules/workbenchItems"

export interface TodoRowsProps {
  readonly items: ReadonlyArray<WorkbenchItem>
  readonly today: string
  readonly toggle: WorkbenchToggle
  readonly onOpen: (item: WorkbenchItem) => void
}

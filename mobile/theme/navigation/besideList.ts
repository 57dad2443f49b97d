import { createContext } from "react"
import type { SymbolName } from "../icons/symbolIcons"

export interface HeaderAction {
  /** What a screen reader says. Also the key of the action, so no two actions in one header may have the same. */
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly onPress: () => void
  readonly disabled?: boolean | undefined
}

interface BesideList {
  /** The button in the pane's header that begins something new. */
  readonly begin: HeaderAction
  /** Closes what is shown. Going back does not lead to it again, because it may have been deleted. */
  readonly leave: () => void
}

/**
 * Set inside a pane that shows what was chosen in the list beside it: the pane's header shows no way back, only one to something
 * new. Both lead to what stood there before anything was chosen.
 */
export const BesideListContext = createContext<BesideList | null>(null)

import { createContext } from "react"
import type { SymbolName } from "../icons/symbolIcons"

export interface HeaderAction {
  /** Also what tells the actions of one header apart. */
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly onPress: () => void
  readonly disabled?: boolean | undefined
}

interface BesideList {
  /** In its header. */
  readonly begin: HeaderAction
  /** For what has gone, and should not be met again on the way back. */
  readonly leave: () => void
}

/**
 * Set inside a pane beside the list that it was chosen from: its header shows no way back, only one to something new.
 * Both lead to what stood there before anything was chosen.
 */
export const BesideListContext = createContext<BesideList | null>(null)

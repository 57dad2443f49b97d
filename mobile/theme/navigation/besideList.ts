import { createContext } from "react"
import type { SymbolName } from "../icons/symbolIcons"

export interface HeaderAction {
  /** Also what tells the actions of one header apart. */
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly onPress: () => void
  readonly disabled?: boolean | undefined
}

/**
 * Set inside a pane beside the list that it was chosen from: there is no way back, only another choice. This leads to
 * what stood there before anything was chosen.
 */
export const BesideListContext = createContext<HeaderAction | null>(null)

import { type ComponentType, createContext, use } from "react"
import type { RailLayout } from "./shellLayout"

/** What the bars and the pages of the main tabs ask of the screen that holds them. Elsewhere nothing comes of it. */
interface MainTabChrome {
  /** Opens the search among the cases. */
  readonly onSearch: () => void
  /** Counts the calls of `onSearch`, after each of which the list of cases opens its search. */
  readonly searchVersion: number
  /** Opens the drawer of all conversations. */
  readonly onOpenSidebar: () => void
  /** What a strip has for the case beside the list of cases. That comes with the cases. */
  readonly CaseMoreMenu: ComponentType | null
  readonly setCaseMoreMenu: (menu: ComponentType | null) => void
}

const nothing = () => {}

export const MainTabChromeContext = createContext<MainTabChrome>({
  onSearch: nothing,
  searchVersion: 0,
  onOpenSidebar: nothing,
  CaseMoreMenu: null,
  setCaseMoreMenu: nothing
})

export const useMainTabChrome = (): MainTabChrome => use(MainTabChromeContext)

/** The rail beside the main tabs, while there is one. */
export const ShellRailContext = createContext<RailLayout | null>(null)

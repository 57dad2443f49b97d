import { type ComponentType, createContext, use } from "react"
import type { RailLayout } from "./shellLayout"

/** What bars and pages of the main tabs can ask of the screen around them. On other screens these functions do nothing. */
interface MainTabChrome {
  /** Opens the search among the cases. */
  readonly onSearch: () => void
  /** Counts the calls of `onSearch`, after each of which the list of cases opens its search. */
  readonly searchVersion: number
  /** Opens the drawer of all conversations. */
  readonly onOpenSidebar: () => void
  /** The menu that a side strip shows for the case beside the list. The case's own pane sets it while it is there. */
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

import { makeListeners } from "@quarnix/shared/listeners"
import type { SymbolName } from "../theme/icons/symbolIcons"
import type { MainTabKey } from "../theme/navigation/feature"

/** The four main tabs, in the order in which every bar shows them. */
export const MAIN_TABS = [
  { key: "workbench", title: "工作台", symbol: "square.grid.2x2" },
  { key: "cases", title: "案件", symbol: "briefcase" },
  { key: "chats", title: "会话", symbol: "bubble.left" },
  { key: "tools", title: "工具", symbol: "wrench.and.screwdriver" }
] as const satisfies ReadonlyArray<{
  readonly key: MainTabKey
  readonly title: string
  readonly symbol: SymbolName
}>

/** What screen readers say for every button that opens the steward. */
export const stewardButtonLabel = (waiting = 0): string =>
  waiting > 0 ? `律助，${waiting} 件等你点头` : "律助"

/** The tab on which the app opens. */
export const INITIAL_MAIN_TAB: MainTabKey = "workbench"

export const isMainTabKey = (value: unknown): value is MainTabKey =>
  MAIN_TABS.some(({ key }) => key === value)

// Which tab is open outlives the screen that shows it, but not the app.

let remembered: MainTabKey | null = null
const { subscribe, tell } = makeListeners<[key: MainTabKey]>()

export const rememberSelectedMainTab = (key: MainTabKey): void => {
  remembered = key
}

export const recallSelectedMainTab = (): MainTabKey | null => remembered

/** Opens a tab: at once where the main tabs are on the screen, else when they come back. */
export const requestMainTab = (key: MainTabKey): void => {
  remembered = key
  tell(key)
}

export const subscribeMainTabRequest = subscribe

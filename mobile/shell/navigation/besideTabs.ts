import type { NavigationState } from "@react-navigation/native"
import { INITIAL_MAIN_TAB, isMainTabKey, recallSelectedMainTab } from "../../frame/mainTabs"
import type { CaseRef } from "../../frame/navigation/selectedCase"
import type { MainTabKey } from "../../theme/navigation/feature"
import { extractCaseParamsFromRoute } from "./duoPane"
import { threadOfRoute } from "./duoPaneThread"

// The parameters of the main tabs name the open tab, and what stands beside the lists of conversations and cases where
// there is room for both.

type Params = Readonly<Record<string, unknown>>

/** The open tab: the one in the address or, without one, the last that was open. */
export const openTab = (params: object | undefined): MainTabKey => {
  const { tab } = (params ?? {}) as Params
  return isMainTabKey(tab) ? tab : (recallSelectedMainTab() ?? INITIAL_MAIN_TAB)
}

/** The case beside the list of cases. */
export const caseBeside = (params: object | undefined): CaseRef | null => {
  const { caseEnvironmentId, projectId } = (params ?? {}) as Params
  return extractCaseParamsFromRoute({ environmentId: caseEnvironmentId, projectId })
}

/** What the tabs show, as a text that can be compared. */
export const shownByTabs = (params: object | undefined): string => {
  const { tab = INITIAL_MAIN_TAB } = (params ?? {}) as Params
  return JSON.stringify([
    tab,
    tab === "chats" && threadOfRoute(params),
    tab === "cases" && caseBeside(params)
  ])
}

export const hasBeside = (params: object | undefined): boolean =>
  threadOfRoute(params) !== null || caseBeside(params) !== null

interface Shown {
  readonly key: string
  readonly params?: object | undefined
}

/**
 * The same screens for a window without room beside a list. The steps to which the user can go back change, too. A link may have
 * opened the main tabs once more over others, and only those on top change: the ones below still need to open what stands beside
 * their list as a screen of its own.
 */
export const withoutBeside = (state: NavigationState): NavigationState => {
  const tabs = state.routes[state.index]
  const alone = <Given extends Shown>(given: Given): Given =>
    given.key === tabs?.key
      ? { ...given, params: { tab: (given.params as Params | undefined)?.["tab"] } }
      : given
  return {
    ...state,
    routes: state.routes.map(alone),
    history: (state.history as Array<Shown>).map(alone)
  }
}

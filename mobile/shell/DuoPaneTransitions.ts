import { type NavigationState, type NavigationProp, StackActions } from "@react-navigation/native"
import { useEffect, useEffectEvent, useRef } from "react"
import { INITIAL_MAIN_TAB, recallSelectedMainTab, requestMainTab } from "../frame/mainTabs"
import { getSelectedCase, setSelectedCase } from "../frame/navigation/selectedCase"
import { getSelectedThread, setSelectedThread } from "../frame/navigation/selectedThread"
import { useWindowPanes } from "../frame/useShellLayout"
import { useAreScreensCovered } from "../theme/overlays/coveredScreens"
import { useSettled } from "../theme/time/useSettled"
import type { MainTabKey } from "../theme/navigation/feature"
import {
  detectDuoPaneTransition,
  type DuoPaneDirection,
  extractCaseParamsFromRoute,
  planDuoPaneTransition
} from "./navigation/duoPane"
import { planDuoPaneThread } from "./navigation/duoPaneThread"

/** A window that is turned, or uncovered by its keyboard, has wrong measures for a moment. */
const SETTLING_MS = 100

export interface DuoPaneTransitionsProps {
  readonly navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, "dispatch">
  readonly state: NavigationState
}

/** Keeps the open case and the open conversation when a foldable opens or closes, or a tablet is turned. */
export function DuoPaneTransitions({ navigation, state }: DuoPaneTransitionsProps) {
  const panes = useSettled(useWindowPanes(), SETTLING_MS)
  const before = useRef(panes)
  const areCovered = useAreScreensCovered()
  const isOnTabs = state.routes[state.index]?.name === "MainTabs"

  const backToTab = (tab: MainTabKey) => {
    requestMainTab(tab)
    navigation.dispatch(state.index > 0 ? StackActions.pop() : StackActions.replace("MainTabs", { tab }))
  }

  const keepPlace = useEffectEvent((direction: DuoPaneDirection) => {
    const top = state.routes[state.index]
    const selectedMainTab = recallSelectedMainTab() ?? INITIAL_MAIN_TAB
    const casePlan = planDuoPaneTransition({
      direction,
      selectedMainTab,
      topRouteName: top?.name,
      topCaseParams: top?.name === "CaseThreads" ? extractCaseParamsFromRoute(top.params) : null,
      rightPaneCase: getSelectedCase()
    })
    if (casePlan.type === "push-case") {
      navigation.dispatch(StackActions.push("CaseThreads", casePlan.caseRef))
    } else if (casePlan.type === "pop-case") {
      setSelectedCase(casePlan.caseRef)
      backToTab("cases")
    }

    const threadPlan = planDuoPaneThread({
      direction,
      selectedMainTab,
      routes: state.routes.slice(0, state.index + 1),
      threadBeside: getSelectedThread()
    })
    if (threadPlan?.type === "push-thread") {
      // It is no longer chosen in the list, or it would open beside the list again after the user has left its screen.
      setSelectedThread(null)
      navigation.dispatch(StackActions.push("Thread", { ...threadPlan.thread, from: "list" }))
    } else if (threadPlan?.type === "pop-thread") {
      setSelectedThread(threadPlan.thread)
      backToTab("chats")
    }
  })

  useEffect(() => {
    // A picture that covers the screens stays open: the foldable may have been unfolded to see it larger.
    if (areCovered) return
    // While another screen lies over the tabs, this waits until the user comes back to them.
    if (panes === "single" && !isOnTabs) return
    const direction = detectDuoPaneTransition(before.current, panes)
    before.current = panes
    if (direction !== null) keepPlace(direction)
  }, [areCovered, isOnTabs, panes])
  // The next account has other conversations.
  useEffect(() => () => setSelectedThread(null), [])
  return null
}

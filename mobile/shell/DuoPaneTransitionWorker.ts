import { type NavigationState, type NavigationProp, StackActions } from "@react-navigation/native"
import { useEffect, useEffectEvent, useRef } from "react"
import { type CaseRef, sameCaseRef, setChosenCase } from "../frame/navigation/selectedCase"
import { useWindowPanes } from "../frame/useShellLayout"
import { wasWorkCutOff } from "../theme/navigation/useScreenWork"
import { useIsWindowInUse } from "../theme/overlays/coveredScreens"
import { showTopToast } from "../theme/overlays/topToast"
import { useSettled } from "../theme/time/useSettled"
import { caseBeside, hasBeside, openTab, withoutBeside } from "./navigation/besideTabs"
import {
  detectDuoPaneTransition,
  type DuoPaneDirection,
  extractCaseParamsFromRoute,
  planDuoPaneTransition
} from "./navigation/duoPane"
import { planDuoPaneThread, threadOfRoute } from "./navigation/duoPaneThread"

/** A window that is turned, or uncovered by its keyboard, has wrong measures for a moment. */
const SETTLING_MS = 100

/** How long it takes at most until what was open is shown on another screen, and the earlier screen is gone. */
const MOVED_MS = 1500

/** Says that a file was cut off when the screens changed: the lawyer has left no page herself, and would wait for it. */
const tellOfCutOffWork = () => {
  if (wasWorkCutOff(2 * MOVED_MS)) showTopToast("屏幕大小变了，刚才的文件没有准备完，请再点一次", 4000)
}

export interface DuoPaneTransitionWorkerProps {
  readonly navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, "dispatch">
  readonly state: NavigationState
}

/** Keeps the open case and the open conversation when a foldable opens or closes, or a tablet is turned. */
export function DuoPaneTransitionWorker({ navigation, state }: DuoPaneTransitionWorkerProps) {
  const panesNow = useWindowPanes()
  const panes = useSettled(panesNow, SETTLING_MS)
  const before = useRef(panes)
  /** The case that stood beside the list when the window was last folded. The lawyer may not have chosen it. */
  const folded = useRef<CaseRef | null>(null)
  const isWindowInUse = useIsWindowInUse()
  const top = state.routes[state.index]
  const below = state.routes[state.index - 1]
  const isOnTabs = top?.name === "MainTabs"
  const isFarFromTabs = !isOnTabs && below !== undefined && below.name !== "MainTabs"
  // In a window that has just become wide, a case may stand beside its list already.
  const lacksRoom = panes === "single" && panesNow === "single" && isOnTabs && hasBeside(top.params)

  /**
   * Pushes in the next frame. Before that, the browser's history has to get an entry in which nothing stands beside the
   * tabs' lists, or going back would open the case or conversation again.
   */
  const openOverTabs = (name: "CaseThreads" | "Thread", params: object) => {
    requestAnimationFrame(() => navigation.dispatch(StackActions.push(name, params)))
  }

  const keepPlace = useEffectEvent((direction: DuoPaneDirection) => {
    const selectedMainTab = openTab(isOnTabs ? top.params : undefined)
    if (direction === "to-single")
      navigation.dispatch({ type: "RESET", payload: withoutBeside(state), target: state.key })
    const casePlan = planDuoPaneTransition({
      direction,
      selectedMainTab,
      topRouteName: top?.name,
      routeBelow: below?.name,
      topCaseParams: top?.name === "CaseThreads" ? extractCaseParamsFromRoute(top.params) : null,
      rightPaneCase: caseBeside(top?.params)
    })
    if (casePlan.type === "push-case") {
      folded.current = casePlan.caseRef
      openOverTabs("CaseThreads", casePlan.caseRef)
    } else if (casePlan.type === "pop-case") {
      if (!sameCaseRef(folded.current, casePlan.caseRef)) setChosenCase(casePlan.caseRef)
      const { environmentId: caseEnvironmentId, projectId } = casePlan.caseRef
      navigation.dispatch(StackActions.popTo("MainTabs", { tab: "cases", caseEnvironmentId, projectId }))
    }

    const threadPlan = planDuoPaneThread({
      direction,
      selectedMainTab,
      routes: state.routes.slice(0, state.index + 1),
      threadBeside: threadOfRoute(top?.params)
    })
    if (threadPlan?.type === "push-thread") openOverTabs("Thread", { ...threadPlan.thread, from: "list" })
    else if (threadPlan?.type === "pop-thread")
      navigation.dispatch(StackActions.popTo("MainTabs", { tab: "chats", ...threadPlan.thread }))
    if (casePlan.type !== "noop" || threadPlan !== null) setTimeout(tellOfCutOffWork, MOVED_MS)
  })

  useEffect(() => {
    // A picture that covers the screens stays open: the foldable may have been unfolded to see it larger.
    if (isWindowInUse) return
    // While another screen lies over the tabs, this waits until the user comes back to them, or to what is to stand beside a list.
    if (panes === "single" ? !isOnTabs : isFarFromTabs) return
    // In a narrow window, a link or the browser's history may still name something beside a list.
    const direction = lacksRoom ? "to-single" : detectDuoPaneTransition(before.current, panes)
    before.current = panes
    if (direction !== null) keepPlace(direction)
  }, [isFarFromTabs, isOnTabs, isWindowInUse, lacksRoom, panes])
  return null
}

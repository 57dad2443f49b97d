import {
  findFocusedRoute,
  getActionFromState,
  type NavigationContainerRef,
  type ParamListBase,
  StackActions
} from "@react-navigation/native"
import { isNamedByPath, linkParameters } from "../routes"

interface Shown {
  readonly name: string
  readonly params?: object | undefined
}

type Parameters = Readonly<Record<string, unknown>>

const isIn = (whole: Parameters, part: Parameters): boolean =>
  Object.entries(part).every(([key, value]) => String(whole[key]) === String(value))

/** Whether the open screen shows already what the link leads to. */
const isShown = (open: Shown, linked: Shown): boolean => {
  if (open.name !== linked.name) return false
  const shown = linkParameters(open.name, open.params) ?? {}
  const wanted = linkParameters(linked.name, linked.params) ?? {}
  // A task that waits for its computer also names its case, but does not show a new question in that case.
  return isIn(shown, wanted) && (isNamedByPath(linked.name) || isIn(wanted, shown))
}

/**
 * How a link is followed while the app runs. If a screen of the same kind is open, such as the page of another client's case, the
 * library would use that one, and close what lies over it. Here the linked screen lies over all others, so that the way back leads
 * to what the lawyer was doing. The main tabs remember their steps themselves.
 */
export const followLinkFrom =
  (
    app: Pick<NavigationContainerRef<ParamListBase>, "getCurrentRoute" | "getRootState">
  ): typeof getActionFromState =>
  (state, options) => {
    const action = getActionFromState(state, options)
    if (action?.type !== "NAVIGATE") return action
    const { name, params } = action.payload
    const isOpenSomewhere = app.getRootState()?.routes.some((route) => route.name === name)
    if (name === "MainTabs" || !isOpenSomewhere) return action
    const [open, linked] = [app.getCurrentRoute(), findFocusedRoute(state)]
    if (open && linked && isShown(open, linked)) return action
    return StackActions.push(name, params) as unknown as typeof action
  }

import { getActionFromState, type Route, StackActions } from "@react-navigation/native"
import { linkParameters } from "../routes"

type OpenScreen = Pick<Route<string>, "name" | "params">

/** Whether the open screen shows already what the link leads to. */
const isShown = (open: OpenScreen, linked: OpenScreen): boolean => {
  const shown = linkParameters(open.name, open.params) ?? {}
  const wanted = Object.entries(linkParameters(linked.name, linked.params) ?? {})
  // Without parameters, the link leads to a page on which nothing is chosen yet.
  if (wanted.length === 0) return Object.keys(shown).length === 0
  return wanted.every(([key, value]) => String(shown[key]) === String(value))
}

/**
 * How a link is followed while the app runs. If the open screen is of the same kind, such as the page of another client's case,
 * the library would put the linked one in its place. Here it lies over the open one, so that the way back leads to what the
 * lawyer was doing. The main tabs remember their steps themselves.
 */
export const followLinkFrom =
  (openScreen: () => OpenScreen | undefined): typeof getActionFromState =>
  (state, options) => {
    const action = getActionFromState(state, options)
    if (action?.type !== "NAVIGATE") return action
    const { name, params } = action.payload
    const open = openScreen()
    if (open?.name !== name || name === "MainTabs" || isShown(open, { name, params })) return action
    return StackActions.push(name, params) as unknown as typeof action
  }

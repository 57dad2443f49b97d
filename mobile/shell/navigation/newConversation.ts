import { type NavigationAction, StackActions } from "@react-navigation/native"
import { dispatchToRoot, type Navigation, rootOf } from "../../frame/navigation/rootNavigation"

interface OpenRoutes {
  readonly index: number
  readonly routes: ReadonlyArray<{ readonly name: string }>
}

type NewConversationPlan = "stay" | "popTo" | "push" | "replace" | "resetOverTabs" | "reset"

/** The new conversation's screen is never open twice, and the main tabs stay below it where they are. */
const planNewConversationNavigation = ({ index, routes }: OpenRoutes): NewConversationPlan => {
  if (routes[index]?.name === "Home") return "stay"
  const home = routes.findIndex(({ name }) => name === "Home")
  if (home !== -1 && home < index) return "popTo"
  if (routes[0]?.name !== "MainTabs") return routes.length <= 1 ? "replace" : "reset"
  if (routes.length === 1) return "push"
  return routes.length === 2 ? "replace" : "resetOverTabs"
}

// Popping keeps the tabs as they were. A reset would mount new ones.
const STEPS: Readonly<Record<NewConversationPlan, ReadonlyArray<NavigationAction>>> = {
  stay: [],
  popTo: [StackActions.popTo("Home")],
  push: [StackActions.push("Home")],
  replace: [StackActions.replace("Home")],
  resetOverTabs: [StackActions.popToTop(), StackActions.push("Home")],
  // This has to be one step: a second action would come from a screen that is already closed, and be ignored.
  reset: [{ type: "RESET", payload: { index: 0, routes: [{ name: "Home" }] } }]
}

/** Opens the new conversation's screen as one of the drawer's places, and not over the screen that was open. */
export const goToNewConversation = (navigation: Navigation): void => {
  const state = rootOf(navigation).getState()
  if (state === undefined) return dispatchToRoot(navigation, StackActions.popToTop())
  for (const step of STEPS[planNewConversationNavigation(state)]) dispatchToRoot(navigation, step)
}

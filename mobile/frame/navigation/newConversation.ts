import { type NavigationAction, StackActions } from "@react-navigation/native"
import { dispatchToRoot, type Navigation, rootOf } from "./rootNavigation"

interface OpenRoutes {
  readonly index: number
  readonly routes: ReadonlyArray<{ readonly name: string }>
}

export type NewConversationPlan = "stay" | "popTo" | "push" | "replace" | "resetOverTabs" | "reset"

/** The new conversation's screen is never open twice, and the main tabs stay below it where they are. */
export const planNewConversationNavigation = ({ index, routes }: OpenRoutes): NewConversationPlan => {
  if (routes[index]?.name === "Home") return "stay"
  const home = routes.findIndex(({ name }) => name === "Home")
  if (home !== -1 && home < index) return "popTo"
  if (routes[0]?.name !== "MainTabs") return routes.length <= 1 ? "replace" : "reset"
  if (routes.length === 1) return "push"
  return routes.length === 2 ? "replace" : "resetOverTabs"
}

// Whoever pops to the tabs finds them as they were. A reset would make new ones.
const STEPS: Readonly<Record<NewConversationPlan, ReadonlyArray<NavigationAction>>> = {
  stay: [],
  popTo: [StackActions.popTo("Home")],
  push: [StackActions.push("Home")],
  replace: [StackActions.replace("Home")],
  resetOverTabs: [StackActions.popToTop(), StackActions.push("Home")],
  // In one step: a second one would come from a screen that is no more, and be passed over.
  reset: [{ type: "RESET", payload: { index: 0, routes: [{ name: "Home" }] } }]
}

/** Opens the new conversation's screen from wherever the user is. */
export const goToNewConversation = (navigation: Navigation): void => {
  const state = rootOf(navigation).getState()
  if (state === undefined) return dispatchToRoot(navigation, StackActions.popToTop())
  for (const step of STEPS[planNewConversationNavigation(state)]) dispatchToRoot(navigation, step)
}

type RootRoutes = ReactNavigation.RootParamList

/** What was begun on the new conversation's screen takes its place. */
export const replaceHomeWithConversation = <Name extends keyof RootRoutes & string>(
  navigation: Navigation,
  route: Name,
  params: RootRoutes[Name]
): void => dispatchToRoot(navigation, StackActions.replace(route, params))

/** Where the new conversation is begun within another screen, that screen is what the way back leads to. */
export const openConversationFromHome = <Name extends keyof RootRoutes & string>(
  navigation: Navigation,
  route: Name,
  push: boolean,
  params: RootRoutes[Name]
): void => {
  if (push) dispatchToRoot(navigation, StackActions.push(route, params))
  else replaceHomeWithConversation(navigation, route, params)
}

import {
  type NavigationProp,
  type NavigationState,
  type ParamListBase,
  StackActions
} from "@react-navigation/native"

type Navigation = Pick<NavigationProp<ParamListBase>, "dispatch" | "getParent" | "getState" | "reset">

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

/** Screens inside the settings or a new task have a stack of their own, which knows nothing of the main screens. */
const rootOf = (navigation: Navigation): Navigation => {
  const parent = navigation.getParent()
  return parent === undefined ? navigation : rootOf(parent)
}

/** Opens the new conversation's screen from wherever the user is. */
export const goToNewConversation = (navigation: Navigation): void => {
  const root = rootOf(navigation)
  // Before the first screen there is none, whatever the type says.
  const state = root.getState() as NavigationState | undefined
  if (state === undefined) return root.dispatch(StackActions.popToTop())
  switch (planNewConversationNavigation(state)) {
    case "stay":
      return
    case "popTo":
      return root.dispatch(StackActions.popTo("Home"))
    case "push":
      return root.dispatch(StackActions.push("Home"))
    case "replace":
      return root.dispatch(StackActions.replace("Home"))
    case "resetOverTabs":
      // In two steps the tabs remain the same ones, each as it was left.
      root.dispatch(StackActions.popToTop())
      return root.dispatch(StackActions.push("Home"))
    case "reset":
      return root.reset({ index: 0, routes: [{ name: "Home" }] })
  }
}

type RootRoutes = ReactNavigation.RootParamList

/** What was begun on the new conversation's screen takes its place. */
export const replaceHomeWithConversation = <Name extends keyof RootRoutes & string>(
  navigation: Navigation,
  route: Name,
  params: RootRoutes[Name]
): void => rootOf(navigation).dispatch(StackActions.replace(route, params))

/** Where the new conversation is begun within another screen, that screen is what the way back leads to. */
export const openConversationFromHome = <Name extends keyof RootRoutes & string>(
  navigation: Navigation,
  route: Name,
  push: boolean,
  params: RootRoutes[Name]
): void => {
  if (push) rootOf(navigation).dispatch(StackActions.push(route, params))
  else replaceHomeWithConversation(navigation, route, params)
}

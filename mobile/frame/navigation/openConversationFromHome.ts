import { type NavigationProp, type ParamListBase, StackActions } from "@react-navigation/native"

/** Opens the conversation that was begun on the page for new ones: over that page with `push`, else in its place. */
export const openConversationFromHome = (
  navigation: Pick<NavigationProp<ParamListBase>, "dispatch" | "navigate">,
  { name, params, push }: { readonly name: string; readonly params: object; readonly push: boolean }
): void => {
  // Beside a list, `navigate` opens the conversation in the other pane. `StackActions.push` would not.
  if (push) navigation.navigate(name, params)
  else navigation.dispatch(StackActions.replace(name, params))
}

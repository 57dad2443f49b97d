import { type NavigationProp, type ParamListBase, StackActions } from "@react-navigation/native"

/** Opens what was begun on the page of a new conversation: in its place where that is a screen of its own, else over it. */
export const openConversationFromHome = (
  navigation: Pick<NavigationProp<ParamListBase>, "dispatch" | "navigate">,
  { name, params, push }: { readonly name: string; readonly params: object; readonly push: boolean }
): void => {
  // Not by an action of its own: beside a list, going there opens it in the other pane.
  if (push) navigation.navigate(name, params)
  else navigation.dispatch(StackActions.replace(name, params))
}

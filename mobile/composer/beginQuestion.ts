import type { NavigationProp } from "@react-navigation/native"
import type { HomeConversationTarget } from "../connection/computers/computerPreferences"
import { askInCase, leaveAskedCase } from "../connection/computers/homeConversationTarget"
import { setHomePrefill } from "./homePrefill"

/** The parameters with which a new conversation's screen says where its question goes. */
export const questionAddress = ({ kind, ...ofCase }: HomeConversationTarget) =>
  kind === "quick" ? { asks: "phone" } : ofCase

/**
 * Opens a new conversation on top of the current screen, so that going back returns there. `text` stands in the message field,
 * for the lawyer to finish and send.
 */
export const beginQuestion = (
  navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, "isFocused" | "navigate">,
  target: HomeConversationTarget,
  text = ""
): void => {
  // A second press, while the new screen is still coming in, would leave this case and text to the question after it.
  if (!navigation.isFocused()) return
  setHomePrefill(text)
  askInCase(target)
  navigation.navigate("Home", questionAddress(target))
}

/** Opens a new conversation without naming a case. It goes where the last one went, until the lawyer chooses otherwise. */
export const beginConversation = (
  navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, "navigate">
): void => {
  setHomePrefill("")
  leaveAskedCase()
  navigation.navigate("Home")
}

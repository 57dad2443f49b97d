import type { NavigationProp } from "@react-navigation/native"
import type { HomeConversationTarget } from "../connection/computers/computerPreferences"
import { beginQuestionIn, placeOf, questionIn } from "../outbox/drafts/questions"
import { openKeyboardNext } from "./nextKeyboard"
import { questionAddress } from "./questionAddress"

/**
 * Opens a new conversation on top of the current screen, so that going back returns there. `text` stands in the message field,
 * for the lawyer to finish and send. Without one, she goes on with what she has half-written there.
 */
export const beginQuestion = (
  navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, "isFocused" | "navigate">,
  target: HomeConversationTarget,
  text = ""
): void => {
  // A second press, while the new screen is still coming in, would begin another one.
  if (!navigation.isFocused()) return
  const place = placeOf(target)
  const question = text === "" ? questionIn(place) : beginQuestionIn(place, text)
  openKeyboardNext()
  navigation.navigate("Home", { question, ...questionAddress(place) })
}

/** Opens the question of the tab on a screen of its own. It goes where the last one went, until the lawyer chooses otherwise. */
export const beginConversation = (
  navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, "navigate">
): void => {
  openKeyboardNext()
  navigation.navigate("Home")
}

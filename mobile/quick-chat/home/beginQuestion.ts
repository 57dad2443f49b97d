import type { NavigationProp } from "@react-navigation/native"
import {
  computerPreferences,
  type HomeConversationTarget
} from "../../connection/computers/computerPreferences"
import { choose } from "../../persistence/preferencesState"
import { setHomePrefill } from "./homePrefill"

/**
 * Opens a new conversation over the screen that it is about, to which the way back leads. The text stands in its field,
 * for the lawyer to finish and send.
 */
export const beginQuestion = (
  navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, "navigate">,
  target: HomeConversationTarget,
  text = ""
): void => {
  setHomePrefill(text)
  choose(computerPreferences, { homeConversationTarget: target })
  navigation.navigate("Home")
}

/** The same without anything that it is about: it goes where the last one went, until the lawyer chooses otherwise. */
export const beginConversation = (
  navigation: Pick<NavigationProp<ReactNavigation.RootParamList>, "navigate">
): void => {
  setHomePrefill("")
  navigation.navigate("Home")
}

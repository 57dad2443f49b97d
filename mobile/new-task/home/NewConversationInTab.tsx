import { NewConversationScreen, type NewConversationScreenProps } from "./NewConversationScreen"
import { useTabQuestion } from "./useQuestion"

/** A new conversation in the tab of conversations. */
export const NewConversationInTab = (
  room: Pick<NewConversationScreenProps, "bottomPadding" | "maxWidth">
) => <NewConversationScreen {...room} question={useTabQuestion()} />

import { useFocusEffect } from "@react-navigation/native"
import { useState } from "react"
import { rememberAskedCase } from "../../connection/computers/homeConversationTarget"
import { pendingTaskOfDraft } from "../../outbox/drafts/draftKeys"
import { newTaskPlace, setNewTaskPlace } from "../flow/newTaskFlow"

/**
 * For a screen where something is chosen for the question on the screen below, such as its case or its model. A notification can
 * lead from here to another client's question. Once the lawyer is back, what she chooses is for the question below again.
 */
export const useQuestionBelow = (): void => {
  const [returnToIt] = useState(() => {
    const place = newTaskPlace()
    const returnToCase = rememberAskedCase()
    // The screen of a task that waits for its computer opens the task again itself.
    const isWaiting = place.draftKey !== null && pendingTaskOfDraft(place.draftKey) !== null
    return () => {
      if (isWaiting) return
      returnToCase()
      setNewTaskPlace(place)
    }
  })
  useFocusEffect(returnToIt)
}

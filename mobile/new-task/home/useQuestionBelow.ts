import { useFocusEffect } from "@react-navigation/native"
import { useState } from "react"
import { rememberAskedCase } from "../../connection/computers/homeConversationTarget"
import { sameCaseRef } from "../../frame/navigation/selectedCase"
import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { pendingTaskOfDraft } from "../../outbox/drafts/draftKeys"
import { createNewTaskDraft } from "../../outbox/drafts/draftOperations"
import { type NewTaskPlace, newTaskPlace, setNewTaskPlace } from "../flow/newTaskFlow"

const caseOf = ({ draftKey }: NewTaskPlace) =>
  (draftKey !== null && getComposerDraftSnapshot(draftKey).project) || null

/**
 * For a screen where something is chosen for the question on the screen below, such as its case or its model. A notification can
 * lead from here to another client's question. Once the lawyer is back, what she chooses is for the question below again.
 */
export const useQuestionBelow = (): void => {
  const [returnToIt] = useState(() => {
    const place = newTaskPlace()
    const ownCase = caseOf(place)
    const returnToCase = rememberAskedCase()
    // The screen of a task that waits for its computer opens the task again itself.
    const isWaiting = place.draftKey !== null && pendingTaskOfDraft(place.draftKey) !== null
    return () => {
      if (isWaiting) return
      returnToCase()
      // While nothing is written in a draft, a question about another client may get it. That question stays with its client.
      const caseNow = caseOf(place)
      const isTaken = ownCase !== null && caseNow !== null && !sameCaseRef(caseNow, ownCase)
      setNewTaskPlace(isTaken ? { ...place, draftKey: createNewTaskDraft(ownCase) } : place)
    }
  })
  useFocusEffect(returnToIt)
}

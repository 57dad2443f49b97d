import { useFocusEffect } from "@react-navigation/native"
import { useState } from "react"
import { rememberAskedCase } from "../../connection/computers/homeConversationTarget"
import { sameCaseRef } from "../../frame/navigation/selectedCase"
import { EMPTY_DRAFT, isHalfWritten } from "../../outbox/drafts/composerDraft"
import { getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { pendingTaskOfDraft } from "../../outbox/drafts/draftKeys"
import { createNewTaskDraft } from "../../outbox/drafts/draftOperations"
import { type NewTaskPlace, newTaskPlace, setNewTaskPlace } from "../flow/newTaskFlow"

const draftIn = ({ draftKey }: NewTaskPlace) =>
  draftKey === null ? EMPTY_DRAFT : getComposerDraftSnapshot(draftKey)

/** Call the result to go on with the question that is being written now. */
const rememberQuestion = (): (() => void) => {
  let place = newTaskPlace()
  const own = draftIn(place)
  const returnToCase = rememberAskedCase()
  // The screen of a task that waits for its computer opens the task again itself.
  if (place.draftKey !== null && pendingTaskOfDraft(place.draftKey) !== null) return () => undefined
  return () => {
    returnToCase()
    // While nothing is written in a draft, a question that is begun elsewhere may get it. What is written there stays with its own
    // client, also if that is the client of this question.
    const now = draftIn(place)
    const isBegunElsewhere = !isHalfWritten(own) && isHalfWritten(now)
    if (own.project && now.project && (isBegunElsewhere || !sameCaseRef(now.project, own.project)))
      place = { ...place, draftKey: createNewTaskDraft(own.project) }
    setNewTaskPlace(place)
  }
}

/**
 * For a screen where something is chosen for the question on the screen below, such as its case or its model. A notification can
 * lead from here to another client's question. Once the lawyer is back, what she chooses is for the question below again.
 */
export const useQuestionBelow = (): void => {
  const [returnToIt] = useState(rememberQuestion)
  useFocusEffect(returnToIt)
}

import { isNewTaskDraftKey } from "../../outbox/drafts/draftKeys"

const QUICK = "quick-chat:"

export const quickDraftKey = (conversationId: string): string => QUICK + conversationId

/** The name under which `onceAtATime` sends what stands in the field. */
export const quickSendName = (draftKey: string): string => `quick-chat:send:${draftKey}`

const SENT = ":sent:"

/**
 * For a question that has left its field and may not be in its conversation yet. The key begins like those of conversations, also
 * for a new question, which could otherwise still be changed.
 */
export const sentQuestionKey = (draftKey: string, turnId: string): string =>
  (draftKey.startsWith(QUICK) ? "" : QUICK) + draftKey + SENT + turnId

/** The field that it has left, and the turn that it becomes. Null for any other draft. */
export const sentFromField = (key: string): { readonly draftKey: string; readonly turnId: string } | null => {
  const end = key.startsWith(QUICK) ? key.indexOf(SENT) : -1
  if (end === -1) return null
  const field = key.slice(0, end)
  const ofNew = field.slice(QUICK.length)
  return { draftKey: isNewTaskDraftKey(ofNew) ? ofNew : field, turnId: key.slice(end + SENT.length) }
}

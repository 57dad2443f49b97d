import { isNewTaskDraftKey } from "../../outbox/drafts/draftKeys"

const QUICK = "quick-chat:"

export const quickDraftKey = (conversationId: string): string => QUICK + conversationId

/** The name under which `onceAtATime` sends what stands in the field. */
export const quickSendName = (draftKey: string): string => `quick-chat:send:${draftKey}`

const SENT = ":sent:"

/**
 * The key of a question that was sent from its field, until it is stored in its conversation. It begins like the keys of
 * conversations, even for a new question: under the key of a new question, the draft could still be changed.
 */
export const sentQuestionKey = (draftKey: string, turnId: string): string =>
  (draftKey.startsWith(QUICK) ? "" : QUICK) + draftKey + SENT + turnId

/** The field that a question was sent from, and the id of its future turn. Null for any other draft. */
export const sentFromField = (key: string): { readonly draftKey: string; readonly turnId: string } | null => {
  const end = key.startsWith(QUICK) ? key.indexOf(SENT) : -1
  if (end === -1) return null
  const field = key.slice(0, end)
  const ofNew = field.slice(QUICK.length)
  return { draftKey: isNewTaskDraftKey(ofNew) ? ofNew : field, turnId: key.slice(end + SENT.length) }
}

export const QUICK_HOME_DRAFT_KEY = "quick-chat:home"

export const quickDraftKey = (conversationId: string): string => `quick-chat:${conversationId}`

/** The name under which `onceAtATime` sends what stands in the field. */
export const quickSendName = (draftKey: string): string => `quick-chat:send:${draftKey}`

const SENT = ":sent:"

/** For a question that has left its field and may not be in its conversation yet. */
export const sentQuestionKey = (draftKey: string, turnId: string): string => draftKey + SENT + turnId

/** The field that it has left, and the turn that it becomes. Null for any other draft. */
export const sentFromField = (key: string): { readonly draftKey: string; readonly turnId: string } | null => {
  const end = key.startsWith("quick-chat:") ? key.indexOf(SENT) : -1
  return end === -1 ? null : { draftKey: key.slice(0, end), turnId: key.slice(end + SENT.length) }
}

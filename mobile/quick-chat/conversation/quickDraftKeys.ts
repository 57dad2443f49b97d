export const QUICK_HOME_DRAFT_KEY = "quick-chat:home"

export const quickDraftKey = (conversationId: string): string => `quick-chat:${conversationId}`

/** While what stands in the field is being sent. */
export const quickSendName = (draftKey: string): string => `quick-chat:send:${draftKey}`

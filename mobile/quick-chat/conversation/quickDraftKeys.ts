export const QUICK_HOME_DRAFT_KEY = "quick-chat:home"

export const quickDraftKey = (conversationId: string): string => `quick-chat:${conversationId}`

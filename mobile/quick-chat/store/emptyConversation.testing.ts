import { quickChatDatabase } from "./quickChatDatabase"
import { insertQuickConversation, newQuickConversation } from "./quickConversations"

/** Creates an empty conversation. Earlier versions began each conversation like this, so some may be left. */
export const createQuickConversation = async () => {
  const begun = await newQuickConversation()
  await quickChatDatabase.write((sql) => insertQuickConversation(sql, begun))
  quickChatDatabase.notify()
  return begun
}

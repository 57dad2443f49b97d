import { quickChatDatabase } from "./quickChatDatabase"
import { insertQuickConversation, newQuickConversation } from "./quickConversations"

/** As earlier versions began each conversation, and may have left some. */
export const createQuickConversation = async () => {
  const begun = await newQuickConversation()
  await quickChatDatabase.write((sql) => insertQuickConversation(sql, begun))
  quickChatDatabase.notify()
  return begun
}

import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { showAlert } from "../../platform/screen/alerts"
import { QUICK_HOME_DRAFT_KEY, quickDraftKey } from "./quickDraftKeys"

/**
 * No way leads any more into a conversation that a computer has deleted or filed in a case. What was half written there goes
 * into the field for new ones.
 */
export const rescueQuickDraft = async (conversationId: string): Promise<void> => {
  await composerDrafts.ensureLoaded()
  const key = quickDraftKey(conversationId)
  const { attachments, text } = getComposerDraftSnapshot(key)
  if (text.trim() === "" && attachments.length === 0) return
  composerDrafts.move(key, QUICK_HOME_DRAFT_KEY)
  await composerDrafts.flush()
  showAlert("这段对话已在电脑上删除或归案", "还没发出的内容留在「新对话」里。")
}

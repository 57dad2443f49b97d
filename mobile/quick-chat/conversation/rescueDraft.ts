import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { withContent } from "../../outbox/drafts/draftChanges"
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
  await composerDrafts.changeNow((drafts) => {
    const { [key]: left, ...others } = drafts
    return left === undefined ? drafts : withContent(others, QUICK_HOME_DRAFT_KEY, left)
  })
  showAlert("这段对话已在电脑上删除或归案", "还没发出的内容留在「新对话」里。")
}

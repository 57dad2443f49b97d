import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { getAccountUserId } from "../../account/accountSession"
import { saveBeforeEnd } from "../../platform/device/savedBeforeEnd"
import { showAlert } from "../../platform/screen/alerts"
import { files } from "../../platform/storage/files/files"
import { showTopToast } from "../../theme/overlays/topToast"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { makeThreadOutboxStorage } from "../queue/outboxFiles"
import { threadOutboxManager } from "../queue/threadOutboxManager"
import { type ComposerDraft, composerDraftOf } from "./composerDraft"
import { createComposerDraftsStore } from "./composerDraftsStore"

/** What stands in all message fields of the app. */
export const composerDrafts = createComposerDraftsStore({
  registry: appAtomRegistry,
  files,
  accountId: getAccountUserId,
  queue: {
    saved: threadOutboxManager.flush,
    // Gives only messages from before this start. What was queued since then is the present user's.
    stored: async () =>
      (await makeThreadOutboxStorage(files).load()).messages.filter(
        ({ messageId }) => threadOutboxManager.revisionOf(messageId) === 0
      ),
    remove: threadOutboxManager.remove,
    enqueue: threadOutboxManager.enqueue
  },
  onDamaged: () =>
    showAlert(
      "部分草稿无法读取",
      "能读取的草稿都已恢复，无法读取的内容另存在这台手机上。之后输入的内容会照常保存。"
    ),
  onUnsaved: (error) =>
    showTopToast(`写的内容还没存好。${userFacingErrorText(error, "请先不要关闭梧岚。")}`, 6000)
})

export const composerDraftsAtom = composerDrafts.draftsAtom

export const getComposerDraftSnapshot = (key: string): ComposerDraft =>
  composerDraftOf(appAtomRegistry.get(composerDraftsAtom), key)

/** Neither what is typed nor what is queued ends with the app. */
export const keepDrafts = (): (() => void) => {
  const ends = [saveBeforeEnd(composerDrafts.flush), saveBeforeEnd(threadOutboxManager.flush)]
  return () => {
    for (const end of ends) end()
  }
}

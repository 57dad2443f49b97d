import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { getAccountUserId } from "../../account/accountSession"
import { appState } from "../../platform/device/appState"
import { showAlert } from "../../platform/screen/alerts"
import { files } from "../../platform/storage/files/files"
import { makeThreadOutboxStorage } from "../queue/outboxFiles"
import { threadOutbox } from "../queue/threadOutbox"
import { type ComposerDraft, composerDraftOf } from "./composerDraft"
import { createComposerDraftsStore } from "./composerDraftsStore"

/** What stands in all message fields of the app. */
export const composerDrafts = createComposerDraftsStore({
  registry: appAtomRegistry,
  files,
  accountId: getAccountUserId,
  queue: {
    saved: threadOutbox.flush,
    // What was queued since the start is the present user's.
    stored: async () =>
      (await makeThreadOutboxStorage(files).load()).messages.filter(
        ({ messageId }) => threadOutbox.revisionOf(messageId) === 0
      ),
    remove: threadOutbox.remove,
    enqueue: threadOutbox.enqueue
  },
  onDamaged: () =>
    showAlert(
      "部分草稿无法读取",
      "能读取的草稿都已恢复，无法读取的内容另存在这台手机上。之后输入的内容会照常保存。"
    )
})

export const composerDraftsAtom = composerDrafts.draftsAtom

export const getComposerDraftSnapshot = (key: string): ComposerDraft =>
  composerDraftOf(appAtomRegistry.get(composerDraftsAtom), key)

/**
 * Saves when the app goes to the background, where the system may end it without notice. Back in front, it reads what
 * another window has written.
 */
export const saveDraftsInBackground = (): (() => void) =>
  appState.subscribe((state) => {
    const { catchUp, flush } = composerDrafts
    ;(state === "active" ? catchUp() : flush()).catch(() => undefined)
  })

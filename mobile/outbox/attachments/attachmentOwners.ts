import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { FilePath } from "../../platform/storage/files/filePath"
import { composerDrafts, composerDraftsAtom } from "../drafts/composerDrafts"
import { flattenQueuedThreadMessages } from "../queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../queue/threadOutboxManager"
import type { DraftComposerAttachment } from "./draftAttachment"

// A draft, the answer to a question, a message made from them, and what was set aside for another account may all refer
// to the same file, and to what a computer has of it. Both last as long as one of these does.

const allAttachments = (): ReadonlyArray<DraftComposerAttachment> => {
  const setAside = Object.values(appAtomRegistry.get(composerDrafts.signedOutAtom))
  const drafts = [appAtomRegistry.get(composerDraftsAtom), ...setAside.map((each) => each.drafts)]
  const messages = [
    ...flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom)),
    ...setAside.flatMap(({ queuedMessages }) => queuedMessages)
  ]
  return [
    ...drafts.flatMap((each) => Object.values(each)).flatMap(({ attachments }) => attachments),
    ...messages.flatMap(({ attachments }) => attachments)
  ]
}

export const isAttachmentThere = (id: string): boolean => allAttachments().some((each) => each.id === id)

export const isComposerAttachmentFileReferenced = (path: FilePath): boolean =>
  allAttachments().some(({ fileUri }) => fileUri === path)

/** Where an attachment's upload is: the computer, and the id there. */
export type Upload = Required<Pick<DraftComposerAttachment, "uploadedAttachmentId" | "uploadEnvironmentId">>

export const isUploaded = (
  attachment: DraftComposerAttachment
): attachment is DraftComposerAttachment & Upload =>
  attachment.uploadedAttachmentId !== undefined && attachment.uploadEnvironmentId !== undefined

export const isSameUpload = (a: Upload, b: Partial<Upload>): boolean =>
  a.uploadEnvironmentId === b.uploadEnvironmentId && a.uploadedAttachmentId === b.uploadedAttachmentId

export const isComposerAttachmentUploadReferenced = (upload: Upload): boolean =>
  allAttachments().some((attachment) => isSameUpload(upload, attachment))

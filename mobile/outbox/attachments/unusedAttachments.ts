import { logFailure } from "@quarnix/shared/logFailure"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import type { FilePath } from "../../platform/storage/files/filePath"
import { files } from "../../platform/storage/files/files"
import { composerDrafts } from "../drafts/composerDrafts"
import { threadOutboxManager } from "../queue/threadOutboxManager"
import {
  attachmentFilesOlderThan,
  isComposerAttachmentFileRetained,
  onceAttachmentFileIsFree,
  ownedAttachmentPath
} from "./attachmentFiles"
import {
  isComposerAttachmentFileReferenced,
  isUploaded,
  isComposerAttachmentUploadReferenced
} from "./attachmentOwners"
import type { DraftComposerAttachment } from "./draftAttachment"
import { rememberUploads } from "./ownerlessUploads"

/**
 * Whether something may still need a file. Drafts and messages that can't be read count too, if their text contains the file's
 * path.
 */
const isFileNeeded = (path: FilePath, unreadable: ReadonlyArray<string>): boolean =>
  isComposerAttachmentFileReferenced(path) || unreadable.some((text) => text.includes(path))

const unreadableMessages = async (): Promise<ReadonlyArray<string> | null> =>
  (await threadOutboxManager.load()) ? [] : threadOutboxManager.unreadableTexts()

/** Deletes a file that nothing needs, neither here nor on the disk, where a draft may still name what was just taken out. */
const removeUnneeded = async (path: FilePath, unreadable: ReadonlyArray<string>): Promise<void> => {
  const isUnneeded = () => !isComposerAttachmentFileRetained(path) && !isFileNeeded(path, unreadable)
  if (!isUnneeded()) return
  await composerDrafts.flush()
  // Saving took time, in which the user may have added the file again.
  if (isUnneeded()) await files.remove(path)
}

export interface CleanupOptions {
  /** False for attachments that were certainly delivered: their conversation now refers to the upload. */
  readonly releaseRemoteUploads?: boolean
}

/** Deletes what nothing refers to. Nothing is deleted while the outbox cannot be opened: it may refer to any file. */
export const releaseUnusedComposerAttachmentFiles = async (
  attachments: ReadonlyArray<DraftComposerAttachment>,
  { releaseRemoteUploads = true }: CleanupOptions = {}
): Promise<void> => {
  const paths = attachments.map(({ fileUri }) => ownedAttachmentPath(fileUri)).filter((path) => path !== null)
  // If a message still refers to an upload, it may be delivered before the steps below are done. Its conversation then needs
  // the upload, though nothing here refers to it any more. So each upload is left to the last that refers to it.
  const uploads = releaseRemoteUploads
    ? attachments
        .filter(isUploaded)
        .filter((upload) => upload.isWithSteward !== true && !isComposerAttachmentUploadReferenced(upload))
    : []
  if (paths.length === 0 && uploads.length === 0) return
  // This also loads the drafts, which may refer to them.
  await composerDrafts.flush()
  const unreadable = await unreadableMessages()
  if (unreadable === null) return
  await threadOutboxManager.flush()
  for (const path of new Set(paths)) {
    if (isComposerAttachmentFileRetained(path)) {
      const those = attachments.filter(({ fileUri }) => fileUri === path)
      onceAttachmentFileIsFree(path, () =>
        scheduleUnusedComposerAttachmentCleanup(those, { releaseRemoteUploads: false })
      )
    } else await removeUnneeded(path, unreadable)
  }
  const ownerless = uploads.filter((upload) => !isComposerAttachmentUploadReferenced(upload))
  if (ownerless.length > 0) await rememberUploads(ownerless)
}

export const scheduleUnusedComposerAttachmentCleanup = (
  attachments: ReadonlyArray<DraftComposerAttachment>,
  options?: CleanupOptions
): void => {
  if (attachments.length === 0) return
  releaseUnusedComposerAttachmentFiles(attachments, options).catch((error: unknown) =>
    logFailure("[composer-attachments] could not remove unused files", error)
  )
}

/** If the phone's battery dies, the end of a file can be missing, or all of it be zeros. */
const isComplete = (text: string): boolean =>
  Option.isSome(Schema.decodeOption(Schema.fromJsonString(Schema.Unknown))(text))

const DAY_MS = 86_400_000

/**
 * Deletes files that no record names any more because the app ended between two writes. Files of the last day stay: what
 * is just being picked stands in no draft yet.
 */
export const sweepAttachmentFiles = async (now: number): Promise<void> => {
  const old = await attachmentFilesOlderThan(now - DAY_MS)
  if (old.length === 0) return
  await composerDrafts.flush()
  const messages = await unreadableMessages()
  if (messages === null) return
  const unreadable = [...messages, ...(await composerDrafts.unreadableTexts())]
  // What is missing may have named any of them, such as photographs that are nowhere else.
  if (!unreadable.every(isComplete)) return
  for (const path of old) await removeUnneeded(path, unreadable)
}

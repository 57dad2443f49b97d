import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { logFailure } from "@quarnix/shared/logFailure"
import * as Atom from "effect/reactivity/Atom"
import { useEffect } from "react"
import { acrossBreaks } from "../../connection/computers/acrossBreaks"
import { environmentPresentations } from "../../connection/computers/environments"
import { serverEnvironment } from "../../connection/environmentServers"
import { showTopToast } from "../../theme/overlays/topToast"
import { composerDrafts, composerDraftsAtom } from "../drafts/composerDrafts"
import { composerDraftEnvironmentId } from "../drafts/draftKeys"
import { changeDraftAttachment } from "../drafts/draftOperations"
import { flattenQueuedThreadMessages } from "../queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../queue/threadOutboxManager"
import { composerAttachmentUploadsAtom, handDownRetry } from "./attachmentUploadCells"
import { type DraftComposerAttachment, withRemoteStatus, withUpload } from "./draftAttachment"
import { releaseOwnerlessUploads } from "./ownerlessUploads"
import { AttachmentsNotReadyError, prepareTurnAttachments } from "./prepareTurnAttachments"
import { sweepAttachmentFiles } from "./unusedAttachments"
import {
  type AttachmentUpload,
  composerAttachmentUploadKey,
  createComposerAttachmentUploadQueue,
  type UploadProgress
} from "./uploadQueue"
import { canUploadComposerAttachment } from "./uploadRules"

const capabilitiesOf = (get: <A>(cell: Atom.Atom<A>) => A, environmentId: EnvironmentId) =>
  get(serverEnvironment.configValueAtom(environmentId))?.environment.capabilities ?? null

/**
 * Whether an attachment is being uploaded. The upload survives a short break of the connection, because the computer keeps the
 * pieces that it already has.
 */
const isUnderWay = (environmentId: EnvironmentId, { id }: DraftComposerAttachment): boolean => {
  const states = appAtomRegistry.get(composerAttachmentUploadsAtom)
  return states.get(composerAttachmentUploadKey(environmentId, id))?.status === "uploading"
}

/**
 * The attachments of all drafts whose computer is connected and takes them before their message is sent, and those that are
 * on their way already.
 */
const wantedUploadsAtom = Atom.make((get): ReadonlyArray<AttachmentUpload> => {
  const queued = flattenQueuedThreadMessages(get(queuedMessagesAtom))
  return Object.entries(get(composerDraftsAtom)).flatMap(([key, draft]) => {
    if (draft.attachments.length === 0) return []
    const environmentId = composerDraftEnvironmentId(key, queued, draft)
    if (environmentId === null) return []
    const presentation = get(environmentPresentations.presentationAtom(environmentId))
    if (presentation === null) return []
    const isConnected = presentation.connection.phase === "connected"
    const capabilities = capabilitiesOf((cell) => get(cell), environmentId)
    return draft.attachments
      .filter(
        (attachment) =>
          isUnderWay(environmentId, attachment) ||
          (isConnected && canUploadComposerAttachment(attachment, capabilities))
      )
      .map((attachment) => ({ environmentId, attachment }))
  })
}).pipe(Atom.withLabel("mobile:wanted-attachment-uploads"))

const upload = async (
  { attachment, environmentId }: AttachmentUpload,
  { onProcessing, onProgress, signal }: UploadProgress
): Promise<boolean> => {
  const uploaded = await prepareTurnAttachments({
    environmentId,
    attachments: [attachment],
    capabilities: capabilitiesOf((cell) => appAtomRegistry.get(cell), environmentId) ?? {},
    signal,
    onProgress: (_, fraction) => onProgress(fraction),
    onStatus: (id, status, message) => {
      if (status === "processing") onProcessing()
      changeDraftAttachment(environmentId, id, (each) => withRemoteStatus(each, status, message))
    },
    keepUploads: async ([kept]) => {
      if (signal.aborted || kept === undefined) return false
      const isThere = changeDraftAttachment(environmentId, kept.id, (each) => withUpload(each, kept))
      if (isThere) await composerDrafts.flush()
      return isThere
    }
  })
  return uploaded !== null
}

/** Uploads a file, and asks until the computer has read it: that may take minutes. */
const uploadAndWait = async (
  { attachment: { id }, environmentId }: AttachmentUpload,
  progress: UploadProgress
): Promise<boolean> => {
  const { signal } = progress
  const tryOnce = async () => {
    // An upload that is complete is noted in the draft: then this only asks for its status.
    const attachment = allDraftAttachments().find((each) => each.id === id)
    return attachment !== undefined && (await upload({ environmentId, attachment }, progress))
  }
  while (!signal.aborted) {
    try {
      return await acrossBreaks(environmentId, signal, tryOnce)
    } catch (error) {
      if (!(error instanceof AttachmentsNotReadyError)) throw error
    }
  }
  return false
}

const allDraftAttachments = () =>
  Object.values(appAtomRegistry.get(composerDraftsAtom)).flatMap(({ attachments }) => attachments)

/** Uploads files while their message is still being written, so that sending it takes no time. */
export const uploadAhead = (): (() => void) => {
  const queue = createComposerAttachmentUploadQueue({
    upload: uploadAndWait,
    onChange: (states) => appAtomRegistry.set(composerAttachmentUploadsAtom, states),
    onFailedAgain: (reason) => showTopToast(reason, 6000)
  })
  handDownRetry(queue.retry)
  composerDrafts
    .ensureLoaded()
    .then(() => sweepAttachmentFiles(Date.now()))
    .catch((error: unknown) => logFailure("[composer-attachments] could not look for unused files", error))
  const ends = [
    appAtomRegistry.subscribe(wantedUploadsAtom, queue.sync, { immediate: true }),
    releaseOwnerlessUploads()
  ]
  return () => {
    for (const end of ends) end()
    queue.dispose()
  }
}

export default function AttachmentUploads() {
  useEffect(uploadAhead, [])
  return null
}

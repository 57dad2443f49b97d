import type { ExecutionEnvironmentCapabilities } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  ChatFileAttachment,
  ChatImageAttachment,
  InlineChatImageAttachment
} from "@quarnix/contracts/orchestration/turnInputs"
import { keepSentAttachment } from "../../connection/assets/assetUrlAttachments"
import { UserFacingError } from "../../theme/text/errorTexts"
import { attachmentDataUrl, retainComposerAttachmentFile, ownedAttachmentPath } from "./attachmentFiles"
import { type DraftComposerAttachment, withRemoteStatus, withUpload } from "./draftAttachment"
import { pause, refuseCancelled } from "./transferUpload"
import { uploadRoadTo } from "./uploadRoads"

/** What a turn carries: a reference to what the computer holds, or a picture itself. */
type TurnAttachment = ChatImageAttachment | ChatFileAttachment | InlineChatImageAttachment

/** The computer is still reading a file. The upload stands, and is asked after again later. */
export class AttachmentsNotReadyError extends Error {
  override readonly name = "AttachmentsNotReadyError"
}

interface TurnAttachmentsInput {
  readonly environmentId: EnvironmentId
  readonly attachments: ReadonlyArray<DraftComposerAttachment>
  readonly capabilities: Pick<
    ExecutionEnvironmentCapabilities,
    "attachmentUploads" | "veskoraAttachmentTransfer"
  >
  readonly signal?: AbortSignal
  readonly onProgress?: (attachmentId: string, fraction: number) => void
  readonly onStatus?: (
    attachmentId: string,
    status: "ready" | "processing" | "failed",
    message?: string
  ) => void
  /** Writes the uploads to the disk before anything refers to them. False: the message has changed meanwhile. */
  readonly keepUploads?: (attachments: ReadonlyArray<DraftComposerAttachment>) => Promise<boolean>
}

const POLL_MS = 1500
/** How long to wait until the computer has read a file. After that, other messages go first. */
const LONGEST_WAIT_MS = 30_000

const reference = (
  { mimeType, name, sizeBytes, type }: DraftComposerAttachment,
  id: string
): ChatImageAttachment | ChatFileAttachment => ({ type, id, name, mimeType, sizeBytes })

const inlineImage = async (attachment: DraftComposerAttachment): Promise<InlineChatImageAttachment> => {
  const { mimeType, name, sizeBytes } = attachment
  return { type: "image", name, mimeType, sizeBytes, dataUrl: await attachmentDataUrl(attachment) }
}

/** The records with the uploads written into them. Those that had them already stay the same objects. */
const withUploadedMobileAttachmentReferences = (
  attachments: ReadonlyArray<DraftComposerAttachment>,
  taken: ReadonlyArray<TurnAttachment>,
  environmentId: EnvironmentId
): ReadonlyArray<DraftComposerAttachment> =>
  attachments.map((attachment, index) => {
    const turn = taken[index]
    if (turn === undefined || !("id" in turn)) return attachment
    const upload = { uploadedAttachmentId: turn.id, uploadEnvironmentId: environmentId }
    return withUpload(withRemoteStatus(attachment, "ready"), upload)
  })

/**
 * Uploads all attachments of a message, one after another, and returns what the turn refers to. Files that are on the computer
 * already are not sent again, even after a failure. Returns null if this was cancelled or the message has changed meanwhile, and
 * then removes the uploads from the computer.
 */
export const prepareTurnAttachments = async ({
  attachments,
  capabilities,
  environmentId,
  keepUploads,
  onProgress,
  onStatus,
  signal = new AbortController().signal
}: TurnAttachmentsInput): Promise<ReadonlyArray<TurnAttachment> | null> => {
  const road = uploadRoadTo(environmentId, capabilities)
  const takesImages =
    capabilities.attachmentUploads === true || capabilities.veskoraAttachmentTransfer !== undefined
  /** Uploaded by this call. They are removed again if no record of them can be kept. */
  const sent: Array<string> = []
  const taken: Array<TurnAttachment> = []
  const processing: Array<{ readonly localId: string; readonly id: string }> = []

  /**
   * Asks for the state of an upload. A file that the computer can't read is removed there, so that the next attempt sends it
   * again.
   */
  const ask = async (localId: string, id: string): Promise<"ready" | "processing" | "missing"> => {
    const found = await road.find(id)
    if (found.status !== "failed") return found.status
    await road.forget(id).catch(() => undefined)
    onStatus?.(localId, "failed", found.message)
    throw new UserFacingError(found.message)
  }

  const send = async (attachment: DraftComposerAttachment) => {
    const path = ownedAttachmentPath(attachment.fileUri)
    const letGo = path === null ? () => undefined : retainComposerAttachmentFile(path)
    try {
      const arrived = await road.send(attachment, signal, (part) => onProgress?.(attachment.id, part))
      sent.push(arrived.id)
      // The conversation will show this copy. From computers that do not send files in pieces, it loads the picture itself.
      if (
        attachment.type === "image" &&
        path !== null &&
        capabilities.veskoraAttachmentTransfer !== undefined
      )
        await keepSentAttachment(environmentId, arrived.id, path).catch(() => undefined)
      return arrived
    } finally {
      letGo()
    }
  }

  const bring = async (attachment: DraftComposerAttachment): Promise<TurnAttachment> => {
    refuseCancelled(signal)
    if (attachment.type === "image" && !takesImages) return inlineImage(attachment)
    const { id: localId, uploadEnvironmentId, uploadedAttachmentId: known } = attachment
    const status =
      known !== undefined && uploadEnvironmentId === environmentId ? await ask(localId, known) : "missing"
    const there = status === "missing" || known === undefined ? await send(attachment) : { id: known, status }
    onStatus?.(localId, there.status)
    if (there.status === "processing") processing.push({ localId, id: there.id })
    return reference(attachment, there.id)
  }

  /** Saves where the attachments were uploaded. False if the message has changed meanwhile, and needs none of these uploads. */
  const keep = async (): Promise<boolean> => {
    const kept = withUploadedMobileAttachmentReferences(attachments, taken, environmentId)
    const isNew = kept.some((attachment, index) => attachment !== attachments[index])
    return !isNew || keepUploads === undefined || keepUploads(kept)
  }

  const waitUntilRead = async () => {
    const giveUpAt = Date.now() + LONGEST_WAIT_MS
    for (const { id, localId } of processing) {
      for (;;) {
        const status = await ask(localId, id)
        refuseCancelled(signal)
        if (status === "ready") break
        if (status === "missing" || Date.now() >= giveUpAt) throw new AttachmentsNotReadyError("附件还在解析")
        await pause(POLL_MS)
      }
      onStatus?.(localId, "ready")
    }
  }

  const forgetSent = async () => {
    for (const id of sent) await road.forget(id).catch(() => undefined)
  }

  let isKept = false
  try {
    for (const attachment of attachments) taken.push(await bring(attachment))
    refuseCancelled(signal)
    // Written down before the wait: a restart meanwhile finds the uploads again.
    isKept = await keep()
    if (isKept) {
      await waitUntilRead()
      return taken
    }
  } catch (error) {
    // What has arrived stays for the next try, if it is on record: without that, nothing would ever refer to it.
    const isWanted = isKept || (!signal.aborted && (await keep().catch(() => null)))
    if (isWanted !== true) await forgetSent()
    if (signal.aborted || isWanted === false) return null
    throw error
  }
  await forgetSent()
  return null
}

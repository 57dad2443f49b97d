import { useAtomValue } from "@effect/atom-react/Hooks"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { environmentPresentations } from "../../connection/computers/environments"
import { composerAttachmentUploadsAtom } from "../../outbox/attachments/attachmentUploadCells"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import {
  type AttachmentUploadState,
  type AttachmentUploadStates,
  composerAttachmentUploadKey
} from "../../outbox/attachments/uploadQueue"

/** What goes along with a message to the steward, and how far it has got. */
export interface StewardInputAttachment {
  readonly localId: string
  readonly name: string
  /** "waiting" while the steward's computer is away. */
  readonly status: "waiting" | "uploading" | "ready" | "error"
  /** From 0 to 1. */
  readonly progress: number
  readonly remoteId: string | null
  /** True if an earlier question may have brought it to the steward. */
  readonly isWithSteward?: boolean | undefined
  readonly error: string | null
}

const statusOf = (
  state: AttachmentUploadState | undefined,
  remoteStatus: DraftComposerAttachment["remoteStatus"],
  isThere: boolean
): StewardInputAttachment["status"] => {
  if (state?.status === "failed" || remoteStatus === "failed") return "error"
  // The message can be sent before the computer has read the file: the steward waits for that.
  if (isThere) return "ready"
  return state === undefined ? "waiting" : "uploading"
}

export const inputAttachments = (
  attachments: ReadonlyArray<DraftComposerAttachment>,
  states: AttachmentUploadStates,
  environmentId: EnvironmentId
): ReadonlyArray<StewardInputAttachment> =>
  attachments.map((attachment) => {
    const { id, isWithSteward, name, remoteStatus, remoteStatusMessage } = attachment
    const { uploadedAttachmentId, uploadEnvironmentId } = attachment
    const state = states.get(composerAttachmentUploadKey(environmentId, id))
    const remoteId = uploadEnvironmentId === environmentId ? (uploadedAttachmentId ?? null) : null
    return {
      localId: id,
      name,
      status: statusOf(state, remoteStatus, remoteId !== null),
      progress: state?.status === "uploading" ? state.progress : 0,
      remoteId,
      isWithSteward,
      error: state?.status === "failed" ? state.reason : (remoteStatusMessage ?? null)
    }
  })

const NO_UPLOADS: AttachmentUploadStates = new Map()

export const useInputAttachments = (
  environmentId: string,
  attachments: ReadonlyArray<DraftComposerAttachment>
): ReadonlyArray<StewardInputAttachment> => {
  const id = EnvironmentId.make(environmentId)
  const uploads = useAtomValue(composerAttachmentUploadsAtom)
  const isConnected = useAtomValue(
    environmentPresentations.presentationAtom(id),
    (presentation) => presentation?.connection.phase === "connected"
  )
  // An upload that a break has stopped does not hold the message back: it can be sent, and waits with its attachments.
  return inputAttachments(attachments, isConnected ? uploads : NO_UPLOADS, id)
}

import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { fileExtension } from "../../platform/storage/files/fileExtension"
import { acceptedExtensionsOf, clampFileAttachmentUploadBytes } from "./attachmentLimits"
import type { DraftComposerAttachment } from "./draftAttachment"
import { type AttachmentUploadStates, composerAttachmentUploadKey } from "./uploadQueue"

type Capabilities = ServerConfig["environment"]["capabilities"]

/** Whether the computer accepts the attachment before its message is sent. Otherwise it is sent along with the message. */
export const canUploadComposerAttachment = (
  { name, sizeBytes, type }: DraftComposerAttachment,
  capabilities: Capabilities | null
): boolean => {
  if (capabilities === null) return false
  const { attachmentUploads, fileAttachments, veskoraAttachmentTransfer: transfer } = capabilities
  if (transfer !== undefined) {
    return (
      sizeBytes <= transfer.maxUploadBytes && acceptedExtensionsOf(transfer).includes(fileExtension(name))
    )
  }
  if (attachmentUploads === true && type === "image") return true
  return (
    fileAttachments !== undefined &&
    sizeBytes <= clampFileAttachmentUploadBytes(fileAttachments.maxUploadBytes)
  )
}

const BLOCKS = {
  failed: "请重试或移除失败的附件",
  uploading: "附件还在上传",
  processing: "附件还在解析"
} as const

interface AttachmentsOnTheirWay {
  readonly connected: boolean
  readonly attachments: ReadonlyArray<DraftComposerAttachment>
  readonly capabilities: Capabilities | null
  readonly environmentId: EnvironmentId
  readonly states: AttachmentUploadStates
}

/** Why a message has to wait for its attachments. Without a connection it does not: it is queued together with them. */
export const composerAttachmentUploadBlockReason = ({
  attachments,
  capabilities,
  connected,
  environmentId,
  states
}: AttachmentsOnTheirWay): string | null => {
  if (!connected) return null
  for (const attachment of attachments) {
    if (!canUploadComposerAttachment(attachment, capabilities)) continue
    const status =
      states.get(composerAttachmentUploadKey(environmentId, attachment.id))?.status ?? "uploading"
    if (status !== "ready") return BLOCKS[status]
  }
  return null
}

import { VeskoraAttachmentError } from "@quarnix/contracts/product/attachmentChunks"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import type { Computer } from "../computer.ts"
import type { ServedMethods } from "../computerFeature.ts"
import { throwing } from "../refusal.ts"
import { createUploadUrl } from "./assets.ts"
import { readFileChunk } from "./fileChunk.ts"
import type { SignedAddresses } from "./signedAddresses.ts"

const isAttachmentError = (error: unknown): error is VeskoraAttachmentError =>
  error instanceof VeskoraAttachmentError

export const attachmentMethods = (
  { attachments }: Computer,
  addresses: SignedAddresses
): ReadonlyArray<ServedMethods> => [
  {
    capability: "attachmentUploads",
    changes: {
      [WS_METHODS.attachmentsCreateUploadUrl]: (input) =>
        Effect.sync(() => createUploadUrl(addresses, input)),
      [WS_METHODS.attachmentsDelete]: ({ attachmentId }) =>
        Effect.ignore(throwing(() => attachments.delete(attachmentId), isAttachmentError))
    }
  },
  {
    capability: "veskoraAttachmentTransfer",
    reads: {
      [WS_METHODS.veskoraAttachmentsStatus]: ({ attachmentIds }) =>
        throwing(
          () => ({
            items: attachmentIds.map((id) => ({ id: attachments.find(id).id, status: "ready" as const }))
          }),
          isAttachmentError
        ),
      [WS_METHODS.veskoraAttachmentsReadChunk]: ({ attachmentId, ...range }) =>
        throwing(() => {
          const { id, name, mimeType } = attachments.find(attachmentId)
          return { ...readFileChunk(attachments.fileOf(id), range), name, mimeType }
        }, isAttachmentError)
    },
    changes: {
      [WS_METHODS.veskoraAttachmentsBeginUpload]: (file) =>
        throwing(() => attachments.begin(file), isAttachmentError),
      [WS_METHODS.veskoraAttachmentsAppendChunk]: ({ uploadId, index, data }) =>
        throwing(() => attachments.append(uploadId, index, data), isAttachmentError),
      [WS_METHODS.veskoraAttachmentsCommitUpload]: ({ uploadId }) =>
        throwing(() => attachments.commit(uploadId), isAttachmentError),
      [WS_METHODS.veskoraAttachmentsDiscard]: ({ uploadId, attachmentId }) =>
        throwing(() => {
          if (uploadId !== undefined) attachments.giveUp(uploadId)
          if (attachmentId !== undefined) attachments.delete(attachmentId)
          return {}
        }, isAttachmentError)
    }
  }
]

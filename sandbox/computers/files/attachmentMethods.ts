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

export const READS_SLOWLY = "reads-slowly"
export const CANNOT_READ = "cannot-read"

/** How often the status of a slowly read file is "processing" before it is "ready". */
const QUESTIONS_IN_VAIN = 2

export const attachmentMethods = (
  { attachments, faults }: Computer,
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
            items: attachmentIds.map((id) => {
              const status = attachments.statusOf(id)
              return { id, status, ...(status === "failed" && { message: "这份文件打不开，请换一份。" }) }
            })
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
        throwing(() => {
          const attachment = attachments.commit(uploadId)
          const questions = faults.isOn(CANNOT_READ)
            ? Infinity
            : faults.isOn(READS_SLOWLY)
              ? QUESTIONS_IN_VAIN
              : 0
          const status = attachments.beginReading(attachment.id, questions)
          return { attachment, status }
        }, isAttachmentError),
      [WS_METHODS.veskoraAttachmentsDiscard]: ({ uploadId, attachmentId }) =>
        throwing(() => {
          if (uploadId !== undefined) attachments.giveUp(uploadId)
          if (attachmentId !== undefined) attachments.delete(attachmentId)
          return {}
        }, isAttachmentError)
    }
  }
]

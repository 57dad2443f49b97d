import * as Schema from "effect/Schema"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { absentOrNull, NonNegativeInt, PositiveInt } from "../schema.ts"
import { CHUNK_RANGE, ChunkData, VeskoraFileChunk } from "./fileChunks.ts"

const textOfLength = (minimum: number, maximum: number) =>
  Schema.String.check(Schema.isMinLength(minimum), Schema.isMaxLength(maximum))

export const VeskoraAttachmentId = textOfLength(1, 128).check(Schema.isPattern(/^[a-z0-9_-]+$/u))
export type VeskoraAttachmentId = typeof VeskoraAttachmentId.Type

/** An attachment that the computer holds. */
export const VeskoraAttachmentRef = Schema.Struct({
  type: Schema.Literals(["image", "file"]),
  id: VeskoraAttachmentId,
  name: textOfLength(1, 255),
  mimeType: textOfLength(1, 100),
  sizeBytes: PositiveInt
})
export type VeskoraAttachmentRef = typeof VeskoraAttachmentRef.Type

export const VeskoraAttachmentErrorReason = Schema.Literals([
  "bad_request",
  "unsupported_type",
  "too_large",
  "busy",
  "out_of_order",
  "checksum_mismatch",
  "not_found",
  "expired",
  "failed"
])
export type VeskoraAttachmentErrorReason = typeof VeskoraAttachmentErrorReason.Type

export class VeskoraAttachmentError extends Schema.TaggedError<VeskoraAttachmentError>()(
  "VeskoraAttachmentError",
  {
    reason: VeskoraAttachmentErrorReason,
    message: Schema.String
  }
) {}

const errors = [VeskoraAttachmentError] as const

const UploadId = textOfLength(1, 128)

// An upload: begin, append the chunks in order from 0, commit; then ask for the status while it is processed.

export const AttachmentChunkMethods = [
  declareRequest(WS_METHODS.veskoraAttachmentsBeginUpload, {
    payload: Schema.Struct({
      name: textOfLength(1, 160),
      mimeType: textOfLength(1, 100),
      sizeBytes: PositiveInt,
      /** The digest of the whole file, in lower case. */
      sha256: Schema.String.check(Schema.isPattern(/^[0-9a-f]{64}$/))
    }),
    /** No chunk may be larger than `chunkBytes`. */
    success: Schema.Struct({ uploadId: UploadId, chunkBytes: PositiveInt }),
    errors
  }),
  // The same chunk may be sent again after a failure.
  declareRequest(WS_METHODS.veskoraAttachmentsAppendChunk, {
    payload: Schema.Struct({ uploadId: UploadId, index: NonNegativeInt, data: ChunkData }),
    success: Schema.Struct({ receivedBytes: NonNegativeInt }),
    errors
  }),
  declareRequest(WS_METHODS.veskoraAttachmentsCommitUpload, {
    payload: Schema.Struct({ uploadId: UploadId }),
    success: Schema.Struct({
      attachment: VeskoraAttachmentRef,
      status: Schema.Literals(["ready", "processing"])
    }),
    errors
  }),
  declareRequest(WS_METHODS.veskoraAttachmentsStatus, {
    payload: Schema.Struct({
      attachmentIds: Schema.Array(VeskoraAttachmentId).check(Schema.isMinLength(1), Schema.isMaxLength(8))
    }),
    success: Schema.Struct({
      items: Schema.Array(
        Schema.Struct({
          id: VeskoraAttachmentId,
          status: Schema.Literals(["ready", "processing", "failed"]),
          message: absentOrNull(Schema.String)
        })
      )
    }),
    errors
  }),
  // Gives up an upload, or removes a committed attachment.
  declareRequest(WS_METHODS.veskoraAttachmentsDiscard, {
    payload: Schema.Struct({
      uploadId: Schema.optionalKey(UploadId),
      attachmentId: Schema.optionalKey(VeskoraAttachmentId)
    }),
    success: Schema.Struct({}),
    errors
  }),
  declareRequest(WS_METHODS.veskoraAttachmentsReadChunk, {
    payload: Schema.Struct({ attachmentId: VeskoraAttachmentId, ...CHUNK_RANGE }),
    success: Schema.Struct({ ...VeskoraFileChunk.fields, totalBytes: PositiveInt }),
    errors
  })
] as const

import * as Schema from "effect/Schema"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { CHUNK_RANGE, NonEmptyText, VeskoraFileChunk } from "./fileChunks.ts"

export const VeskoraCaseFileErrorReason = Schema.Literals(["bad_request", "not_found", "too_large", "failed"])
export type VeskoraCaseFileErrorReason = typeof VeskoraCaseFileErrorReason.Type

export class VeskoraCaseFileError extends Schema.TaggedError<VeskoraCaseFileError>()("VeskoraCaseFileError", {
  reason: VeskoraCaseFileErrorReason,
  message: Schema.String
}) {}

const ExportFormat = Schema.Literals(["docx", "pdf"])

export const WsVeskoraCaseFilesReadChunkRpc = declareRequest(WS_METHODS.veskoraCaseFilesReadChunk, {
  payload: Schema.Struct({
    /** A directory on the computer, or "veskora://case/" and the case's project. */
    cwd: Schema.optionalKey(Schema.String),
    relativePath: NonEmptyText,
    ...CHUNK_RANGE,
    /** The format into which the computer converts the file before it is read. */
    exportFormat: Schema.optionalKey(ExportFormat)
  }),
  success: VeskoraFileChunk,
  errors: [VeskoraCaseFileError]
})

/** The computer renders the text and serves the document's bytes. Every request repeats the whole text. */
export const WsVeskoraDocumentsExportChunkRpc = declareRequest(WS_METHODS.veskoraDocumentsExportChunk, {
  payload: Schema.Struct({
    title: NonEmptyText,
    markdown: NonEmptyText,
    format: ExportFormat,
    ...CHUNK_RANGE
  }),
  success: VeskoraFileChunk,
  errors: [VeskoraCaseFileError]
})

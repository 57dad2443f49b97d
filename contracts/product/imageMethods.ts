import * as Schema from "effect/Schema"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { nullOrAbsent } from "../schema.ts"

export class VeskoraImageError extends Schema.TaggedError<VeskoraImageError>()("VeskoraImageError", {
  reason: Schema.String,
  message: Schema.String
}) {}

const errors = [VeskoraImageError] as const

export const VeskoraImagePrepareSource = Schema.Union([
  Schema.Struct({ kind: Schema.Literal("upload"), attachmentId: Schema.String }),
  Schema.Struct({ kind: Schema.Literal("case_file"), projectId: Schema.String, path: Schema.String })
])
export type VeskoraImagePrepareSource = typeof VeskoraImagePrepareSource.Type

/** The answer for one source. The computer keeps the source until it is released. */
export const VeskoraPreparedImage = Schema.Struct({
  sourceId: Schema.String,
  name: Schema.String,
  /** "long" is split over pages, anything else is a plain image. */
  kind: Schema.String,
  width: Schema.Number,
  height: Schema.Number,
  /** Rows between which the image may be cut without splitting what it shows. */
  bands: Schema.Array(Schema.Struct({ top: Schema.Number, bottom: Schema.Number })),
  previewDataUrl: nullOrAbsent(Schema.String),
  warnings: Schema.Array(Schema.String),
  /** Why this source failed, while others may have succeeded. */
  error: nullOrAbsent(Schema.String)
})
export type VeskoraPreparedImage = typeof VeskoraPreparedImage.Type

export const VeskoraImageExportItem = Schema.Union([
  Schema.Struct({ sourceId: Schema.String, kind: Schema.Literal("image") }),
  Schema.Struct({
    sourceId: Schema.String,
    kind: Schema.Literal("long"),
    /** The rows at which pages end, ascending, each strictly inside the image. */
    cuts: Schema.Array(Schema.Number)
  })
])
export type VeskoraImageExportItem = typeof VeskoraImageExportItem.Type

export const VeskoraImageExportLayout = Schema.Struct({
  perPage: Schema.Number,
  landscapePhotos: Schema.Boolean,
  pageNumbers: Schema.Boolean,
  header: Schema.String
})
export type VeskoraImageExportLayout = typeof VeskoraImageExportLayout.Type

/** Answers in the order of the sources. */
export const WsVeskoraImagesPrepareRpc = declareRequest(WS_METHODS.veskoraImagesPrepare, {
  payload: Schema.Struct({ sources: Schema.Array(VeskoraImagePrepareSource) }),
  success: Schema.Struct({ items: Schema.Array(VeskoraPreparedImage) }),
  errors
})

/** Writes a PDF into the case. */
export const WsVeskoraImagesExportRpc = declareRequest(WS_METHODS.veskoraImagesExport, {
  payload: Schema.Struct({
    items: Schema.Array(VeskoraImageExportItem),
    layout: VeskoraImageExportLayout,
    projectId: Schema.String,
    filename: Schema.String
  }),
  success: Schema.Struct({
    artifactId: Schema.String,
    filename: Schema.String,
    pageCount: Schema.Number,
    bytes: Schema.Number,
    warnings: Schema.Array(Schema.String),
    path: Schema.String
  }),
  errors
})

/** Without `sourceIds` everything that this device prepared is released. */
export const WsVeskoraImagesReleaseRpc = declareRequest(WS_METHODS.veskoraImagesRelease, {
  payload: Schema.Struct({ sourceIds: Schema.optionalKey(Schema.Array(Schema.String)) }),
  success: Schema.Struct({ ok: Schema.Boolean }),
  errors
})

export const WsVeskoraImagesProgressRpc = declareRequest(WS_METHODS.veskoraImagesProgress, {
  success: Schema.Struct({ exporting: Schema.Boolean, done: Schema.Number, total: Schema.Number }),
  errors
})

import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Schema from "effect/Schema"

// A file or a picture that the user has chosen, until its turn has begun. The same record lies in drafts and in
// queued messages, and both kinds of file are read years later: members are added, never changed.

const common = {
  /** Names it in drafts, in the message made from them, and while it is uploaded. */
  id: Schema.String,
  name: Schema.String,
  mimeType: Schema.String,
  sizeBytes: Schema.Number,
  /** Under which a computer holds the bytes. Means nothing to any other computer. */
  uploadedAttachmentId: Schema.optionalKey(Schema.String),
  uploadEnvironmentId: Schema.optionalKey(EnvironmentId),
  /** What the computer makes of the upload, while it is not ready. */
  remoteStatus: Schema.optionalKey(Schema.Literals(["processing", "failed"])),
  remoteStatusMessage: Schema.optionalKey(Schema.String)
}

/** Its bytes lie in a file, in the record itself, or in both. */
const DraftComposerImageAttachmentSchema = Schema.Struct({
  ...common,
  type: Schema.Literal("image"),
  previewUri: Schema.String,
  fileUri: Schema.optionalKey(Schema.NonEmptyString),
  dataUrl: Schema.optionalKey(Schema.NonEmptyString)
}).check(
  Schema.makeFilter(({ dataUrl, fileUri }) =>
    dataUrl === undefined && fileUri === undefined
      ? "Image attachment has no file or inline bytes."
      : undefined
  )
)
export type DraftComposerImageAttachment = typeof DraftComposerImageAttachmentSchema.Type

const DraftComposerFileAttachmentSchema = Schema.Struct({
  ...common,
  type: Schema.Literal("file"),
  fileUri: Schema.String
})
export type DraftComposerFileAttachment = typeof DraftComposerFileAttachmentSchema.Type

export const DraftComposerAttachmentSchema = Schema.Union([
  DraftComposerImageAttachmentSchema,
  DraftComposerFileAttachmentSchema
])
export type DraftComposerAttachment = typeof DraftComposerAttachmentSchema.Type

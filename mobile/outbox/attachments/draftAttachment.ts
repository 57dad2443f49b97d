import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { PROVIDER_SEND_TURN_MAX_IMAGE_BYTES } from "@quarnix/contracts/orchestration/sendTurnLimits"
import { IsoDateTime } from "@quarnix/contracts/schema"
import * as Schema from "effect/Schema"

// A file or a picture that the user has chosen, until its turn has begun. The same record lies in drafts and in
// queued messages, and both kinds of file are read years later: members are added, never changed.

/** A conversation to which an upload went out with a message or an answer. It may be shown there from then on. */
export const SentTo = Schema.Struct({
  threadId: ThreadId,
  /** The time of the latest event in that conversation before the upload was sent, by the computer's clock. */
  after: Schema.optionalKey(IsoDateTime)
})
export type SentTo = typeof SentTo.Type

const common = {
  /** Identifies the attachment in drafts, in the message made from them, and during its upload. */
  id: Schema.String,
  name: Schema.String,
  mimeType: Schema.String,
  sizeBytes: Schema.Number,
  /** The id under which a computer stores the file. No other computer knows it. */
  uploadedAttachmentId: Schema.optionalKey(Schema.String),
  uploadEnvironmentId: Schema.optionalKey(EnvironmentId),
  sentTo: Schema.optionalKey(SentTo),
  /** True once the upload was sent to a steward, unless that was refused. Its conversation may show it, also if no answer came. */
  isWithSteward: Schema.optionalKey(Schema.Boolean),
  /** Set while the computer is still reading the upload, or if it could not read it. */
  remoteStatus: Schema.optionalKey(Schema.Literals(["processing", "failed"])),
  remoteStatusMessage: Schema.optionalKey(Schema.String)
}

/** An image. Its bytes are in a file, in the record itself, or in both. */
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

// What a record says of its upload. Each change gives a new record, or the same one where nothing changes.

export const withoutUpload = ({
  isWithSteward: _isWithSteward,
  remoteStatus: _status,
  remoteStatusMessage: _message,
  sentTo: _sentTo,
  uploadedAttachmentId: _uploaded,
  uploadEnvironmentId: _environment,
  ...attachment
}: DraftComposerAttachment): DraftComposerAttachment => attachment as DraftComposerAttachment

/** The attachment as a computer gets it. A picture that is too large to be looked at goes as a file. */
export const attachmentForComputer = (picked: DraftComposerAttachment): DraftComposerAttachment => {
  const attachment = withoutUpload(picked)
  if (attachment.type === "file" || attachment.sizeBytes <= PROVIDER_SEND_TURN_MAX_IMAGE_BYTES)
    return attachment
  const { dataUrl: _, fileUri = "", previewUri: __, ...file } = attachment
  return { ...file, fileUri, type: "file" }
}

export const withUpload = (
  attachment: DraftComposerAttachment,
  {
    uploadedAttachmentId,
    uploadEnvironmentId
  }: Pick<DraftComposerAttachment, "uploadedAttachmentId" | "uploadEnvironmentId">
): DraftComposerAttachment =>
  uploadedAttachmentId === undefined ||
  uploadEnvironmentId === undefined ||
  (attachment.uploadedAttachmentId === uploadedAttachmentId &&
    attachment.uploadEnvironmentId === uploadEnvironmentId)
    ? attachment
    : { ...withoutUpload(attachment), uploadedAttachmentId, uploadEnvironmentId }

/** Notes where an attachment is about to be sent. The first note stays if it is sent there again: it may have arrived then. */
export const withSentTo = (attachment: DraftComposerAttachment, sentTo: SentTo): DraftComposerAttachment =>
  attachment.sentTo?.threadId === sentTo.threadId ? attachment : { ...attachment, sentTo }

export const withRemoteStatus = (
  attachment: DraftComposerAttachment,
  status: "ready" | "processing" | "failed",
  message?: string
): DraftComposerAttachment => {
  if (status === "ready") {
    const { remoteStatus, remoteStatusMessage, ...rest } = attachment
    const isPlain = remoteStatus === undefined && remoteStatusMessage === undefined
    return isPlain ? attachment : (rest as DraftComposerAttachment)
  }
  if (attachment.remoteStatus === status && attachment.remoteStatusMessage === message) return attachment
  return {
    ...attachment,
    remoteStatus: status,
    ...(message !== undefined && { remoteStatusMessage: message })
  }
}

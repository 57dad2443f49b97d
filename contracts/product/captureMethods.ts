import * as Schema from "effect/Schema"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { nullOrAbsent } from "../schema.ts"

/** "not_found": the case is gone. "invalid": the note is never accepted. With other codes, trying again may help. */
export class VeskoraCaptureError extends Schema.TaggedError<VeskoraCaptureError>()("VeskoraCaptureError", {
  code: Schema.String,
  message: Schema.String
}) {}

/** The note was filed in a case, or a card asks the lawyer to choose the case. */
export const VeskoraCaptureNoteResult = Schema.Union([
  Schema.Struct({
    outcome: Schema.Literal("filed"),
    projectId: Schema.String,
    projectTitle: Schema.String,
    artifactId: Schema.String,
    cardId: nullOrAbsent(Schema.String)
  }),
  Schema.Struct({ outcome: Schema.Literal("pending"), cardId: Schema.String })
])
export type VeskoraCaptureNoteResult = typeof VeskoraCaptureNoteResult.Type

/** A repeated `commandId` must not file a second note. */
export const WsVeskoraCaptureNoteRpc = declareRequest(WS_METHODS.veskoraCaptureNote, {
  payload: Schema.Struct({
    commandId: Schema.String,
    text: Schema.String,
    /** Null lets the computer choose the case. */
    projectId: Schema.NullOr(Schema.String),
    /** Local time, YYYY-MM-DDTHH:MM. */
    recordedAt: Schema.String,
    durationMs: Schema.Finite
  }),
  success: VeskoraCaptureNoteResult,
  errors: [VeskoraCaptureError]
})

/** Trying again may help with "component_missing", "busy" and "failed". With other reasons it never does. */
export class VeskoraVoiceError extends Schema.TaggedError<VeskoraVoiceError>()("VeskoraVoiceError", {
  reason: Schema.String,
  message: Schema.String
}) {}

export const WsVeskoraVoiceTranscribeRpc = declareRequest(WS_METHODS.veskoraVoiceTranscribe, {
  payload: Schema.Struct({
    /** The whole recording in base64url without padding. */
    audio: Schema.String,
    mimeType: Schema.Literals(["audio/mp4", "audio/aac", "audio/wav"]),
    durationMs: Schema.Finite,
    projectId: Schema.optionalKey(Schema.String)
  }),
  success: Schema.Struct({ text: Schema.String, elapsedMs: Schema.Finite }),
  errors: [VeskoraVoiceError]
})

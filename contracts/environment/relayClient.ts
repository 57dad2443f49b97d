import * as Schema from "effect/Schema"

/** Whether a computer has the relay client program: installed, missing, or not made for this kind of machine. */
export const RelayClientStatusSchema = Schema.Union([
  Schema.Struct({
    status: Schema.Literal("available"),
    executablePath: Schema.String,
    source: Schema.Literals(["override", "managed", "path"]),
    version: Schema.String
  }),
  Schema.Struct({ status: Schema.Literal("missing"), version: Schema.String }),
  Schema.Struct({
    status: Schema.Literal("unsupported"),
    platform: Schema.String,
    arch: Schema.String,
    version: Schema.String
  })
])
export type RelayClientStatus = typeof RelayClientStatusSchema.Type

export const RelayClientInstallProgressStageSchema = Schema.Literals([
  "checking",
  "waiting_for_lock",
  "downloading",
  "verifying",
  "installing",
  "validating",
  "activating"
])
export type RelayClientInstallProgressStage = typeof RelayClientInstallProgressStageSchema.Type

/** An installation reports its stages, then once that it is complete. */
export const RelayClientInstallProgressEventSchema = Schema.Union([
  Schema.Struct({ type: Schema.Literal("progress"), stage: RelayClientInstallProgressStageSchema }),
  Schema.Struct({ type: Schema.Literal("complete"), status: RelayClientStatusSchema })
])
export type RelayClientInstallProgressEvent = typeof RelayClientInstallProgressEventSchema.Type

export const RelayClientInstallFailureReasonSchema = Schema.Literals([
  "download_failed",
  "invalid_checksum",
  "install_locked",
  "override_missing",
  "unsupported_platform",
  "validation_failed",
  "write_failed"
])
export type RelayClientInstallFailureReason = typeof RelayClientInstallFailureReasonSchema.Type

export class RelayClientInstallFailedError extends Schema.TaggedError<RelayClientInstallFailedError>()(
  "RelayClientInstallFailedError",
  { reason: RelayClientInstallFailureReasonSchema, message: Schema.String }
) {}

import * as Schema from "effect/Schema"

export const DesktopUpdateStatusSchema = Schema.Literals([
  "disabled",
  "idle",
  "checking",
  "up-to-date",
  "available",
  "downloading",
  "downloaded",
  "error"
])
export type DesktopUpdateStatus = typeof DesktopUpdateStatusSchema.Type

export const DesktopRuntimeArchSchema = Schema.Literals(["arm64", "x64", "other"])
export type DesktopRuntimeArch = typeof DesktopRuntimeArchSchema.Type

export const DesktopUpdateChannelSchema = Schema.Literals(["latest", "nightly"])
export type DesktopUpdateChannel = typeof DesktopUpdateChannelSchema.Type

export const DesktopUpdateReleaseNoteSchema = Schema.Struct({
  version: Schema.String,
  items: Schema.Array(Schema.String),
  /** How many items the release notes have, which may be more than `items` holds. */
  totalItems: Schema.Number
})
export type DesktopUpdateReleaseNote = typeof DesktopUpdateReleaseNoteSchema.Type

/** Where the desktop program's own update stands. */
export const DesktopUpdateStateSchema = Schema.Struct({
  enabled: Schema.Boolean,
  status: DesktopUpdateStatusSchema,
  channel: DesktopUpdateChannelSchema,
  currentVersion: Schema.String,
  hostArch: DesktopRuntimeArchSchema,
  appArch: DesktopRuntimeArchSchema,
  runningUnderArm64Translation: Schema.Boolean,
  availableVersion: Schema.NullOr(Schema.String),
  downloadedVersion: Schema.NullOr(Schema.String),
  releaseNotes: Schema.Array(DesktopUpdateReleaseNoteSchema),
  omittedReleaseCount: Schema.Number,
  downloadPercent: Schema.NullOr(Schema.Number),
  checkedAt: Schema.NullOr(Schema.String),
  message: Schema.NullOr(Schema.String),
  errorContext: Schema.NullOr(Schema.Literals(["check", "download", "install"])),
  canRetry: Schema.Boolean
})
export type DesktopUpdateState = typeof DesktopUpdateStateSchema.Type

export const DesktopUpdateActionResultSchema = Schema.Struct({
  accepted: Schema.Boolean,
  completed: Schema.Boolean,
  state: DesktopUpdateStateSchema
})
export type DesktopUpdateActionResult = typeof DesktopUpdateActionResultSchema.Type

export const DesktopUpdateCheckResultSchema = Schema.Struct({
  checked: Schema.Boolean,
  state: DesktopUpdateStateSchema
})
export type DesktopUpdateCheckResult = typeof DesktopUpdateCheckResultSchema.Type

import * as Schema from "effect/Schema"
import { EnvironmentId } from "../identifiers.ts"
import { BrowserProfileId } from "../preview/browserProfiles.ts"
import {
  PreviewAutomationClickInput,
  PreviewAutomationEvaluateInput,
  PreviewAutomationPressInput,
  PreviewAutomationScrollInput,
  PreviewAutomationTypeInput,
  PreviewAutomationWaitForInput
} from "../preview/previewAutomation.ts"
import { PreviewAutomationStatus } from "../preview/previewAutomationResults.ts"
import { PositiveInt } from "../schema.ts"

// Messages between the window of the desktop program and the program's shell, about the browser tabs in that window. The
// window makes up the tab ids: they are compared as they are, and never trimmed.

const AsWritten = Schema.String.check(Schema.isTrimmed(), Schema.isMinLength(1))

export const DesktopPreviewTabIdSchema = AsWritten
export type DesktopPreviewTabId = typeof DesktopPreviewTabIdSchema.Type

export const DesktopPreviewColorSchemeSchema = Schema.Literals(["system", "light", "dark"])
export type DesktopPreviewColorScheme = typeof DesktopPreviewColorSchemeSchema.Type

export const FAVICON_DATA_URL_MAX_LENGTH = 8192

/** The last instant that a `Date` can hold. */
export const FAVICON_CAPTURED_AT_MAX = 8_640_000_000_000_000

export const DesktopPreviewFaviconSchema = Schema.Struct({
  dataUrl: Schema.String.check(
    Schema.isMaxLength(FAVICON_DATA_URL_MAX_LENGTH),
    Schema.isPattern(/^data:image\/png;base64,[a-z0-9+/]+={0,2}$/i)
  ),
  pageUrl: Schema.String.check(Schema.isMaxLength(2048)),
  /** Milliseconds since 1970. */
  capturedAt: Schema.Finite.check(Schema.isBetween({ minimum: 0, maximum: FAVICON_CAPTURED_AT_MAX }))
})
export type DesktopPreviewFavicon = typeof DesktopPreviewFaviconSchema.Type

export const DesktopPreviewAutomationStatusSchema = Schema.Struct({
  ...PreviewAutomationStatus.fields,
  tabId: Schema.NullOr(DesktopPreviewTabIdSchema)
})
export type DesktopPreviewAutomationStatus = typeof DesktopPreviewAutomationStatusSchema.Type

const page = { url: Schema.String, title: Schema.String }

export const DesktopPreviewNavStatusSchema = Schema.Union([
  Schema.Struct({ kind: Schema.Literal("Idle") }),
  Schema.Struct({ kind: Schema.Literal("Loading"), ...page }),
  Schema.Struct({ kind: Schema.Literal("Success"), ...page }),
  Schema.Struct({
    kind: Schema.Literal("LoadFailed"),
    ...page,
    code: Schema.Finite,
    description: Schema.String
  })
])
export type DesktopPreviewNavStatus = typeof DesktopPreviewNavStatusSchema.Type

export const DesktopPreviewWebviewConfigSchema = Schema.Struct({
  partition: Schema.String,
  webPreferences: Schema.String,
  preloadUrl: Schema.NullOr(Schema.String)
})
export type DesktopPreviewWebviewConfig = typeof DesktopPreviewWebviewConfigSchema.Type

/** The look of the tools with which the user draws on a page. */
export const DesktopPreviewAnnotationThemeSchema = Schema.Struct({
  colorScheme: Schema.Literals(["light", "dark"]),
  radius: Schema.String,
  background: Schema.String,
  foreground: Schema.String,
  popover: Schema.String,
  popoverForeground: Schema.String,
  primary: Schema.String,
  primaryForeground: Schema.String,
  muted: Schema.String,
  mutedForeground: Schema.String,
  accent: Schema.String,
  accentForeground: Schema.String,
  border: Schema.String,
  input: Schema.String,
  ring: Schema.String,
  fontSans: Schema.String,
  fontMono: Schema.String
})
export type DesktopPreviewAnnotationTheme = typeof DesktopPreviewAnnotationThemeSchema.Type

export const DesktopPreviewRecordingArtifactSchema = Schema.Struct({
  id: Schema.String,
  tabId: DesktopPreviewTabIdSchema,
  path: Schema.String,
  mimeType: Schema.String,
  sizeBytes: Schema.Int,
  createdAt: Schema.String
})
export type DesktopPreviewRecordingArtifact = typeof DesktopPreviewRecordingArtifactSchema.Type

export const DesktopPreviewScreenshotArtifactSchema = Schema.Struct({
  ...DesktopPreviewRecordingArtifactSchema.fields,
  mimeType: Schema.Literal("image/png")
})
export type DesktopPreviewScreenshotArtifact = typeof DesktopPreviewScreenshotArtifactSchema.Type

export const DesktopPreviewTabInputSchema = Schema.Struct({ tabId: DesktopPreviewTabIdSchema })
export type DesktopPreviewTabInput = typeof DesktopPreviewTabInputSchema.Type

const tab = DesktopPreviewTabInputSchema.fields

export const DesktopPreviewCreateTabInputSchema = Schema.Struct({
  ...tab,
  zoomFactor: Schema.optionalKey(Schema.Finite.check(Schema.isGreaterThan(0))),
  colorScheme: Schema.optionalKey(DesktopPreviewColorSchemeSchema)
})
export type DesktopPreviewCreateTabInput = typeof DesktopPreviewCreateTabInputSchema.Type

export const DesktopPreviewRegisterWebviewInputSchema = Schema.Struct({ ...tab, webContentsId: PositiveInt })
export type DesktopPreviewRegisterWebviewInput = typeof DesktopPreviewRegisterWebviewInputSchema.Type

export const DesktopPreviewNavigateInputSchema = Schema.Struct({ ...tab, url: Schema.String })
export type DesktopPreviewNavigateInput = typeof DesktopPreviewNavigateInputSchema.Type

export const DesktopPreviewConfigInputSchema = Schema.Struct({
  environmentId: EnvironmentId,
  profileId: Schema.optionalKey(BrowserProfileId)
})
export type DesktopPreviewConfigInput = typeof DesktopPreviewConfigInputSchema.Type

/** The computer, and the browser profile, whose browsing data is to be cleared. */
export const DesktopPreviewClearDataInputSchema = Schema.Struct(DesktopPreviewConfigInputSchema.fields)
export type DesktopPreviewClearDataInput = typeof DesktopPreviewClearDataInputSchema.Type

export const DesktopPreviewSetColorSchemeInputSchema = Schema.Struct({
  ...tab,
  colorScheme: DesktopPreviewColorSchemeSchema
})
export type DesktopPreviewSetColorSchemeInput = typeof DesktopPreviewSetColorSchemeInputSchema.Type

export const DesktopPreviewSetAudioMutedInputSchema = Schema.Struct({ ...tab, audioMuted: Schema.Boolean })
export type DesktopPreviewSetAudioMutedInput = typeof DesktopPreviewSetAudioMutedInputSchema.Type

export const DesktopPreviewAnnotationThemeInputSchema = Schema.Struct({
  theme: DesktopPreviewAnnotationThemeSchema
})
export type DesktopPreviewAnnotationThemeInput = typeof DesktopPreviewAnnotationThemeInputSchema.Type

export const DesktopPreviewArtifactInputSchema = Schema.Struct({ path: AsWritten })
export type DesktopPreviewArtifactInput = typeof DesktopPreviewArtifactInputSchema.Type

export const DesktopPreviewRecordingSaveInputSchema = Schema.Struct({
  ...tab,
  mimeType: AsWritten,
  /** Bytes between processes that can hand them over; base64 once the record is turned into JSON. */
  data: Schema.Uint8Array
})
export type DesktopPreviewRecordingSaveInput = typeof DesktopPreviewRecordingSaveInputSchema.Type

export const DesktopPreviewAutomationClickInputSchema = Schema.Struct({
  ...tab,
  input: PreviewAutomationClickInput
})
export type DesktopPreviewAutomationClickInput = typeof DesktopPreviewAutomationClickInputSchema.Type

export const DesktopPreviewAutomationTypeInputSchema = Schema.Struct({
  ...tab,
  input: PreviewAutomationTypeInput
})
export type DesktopPreviewAutomationTypeInput = typeof DesktopPreviewAutomationTypeInputSchema.Type

export const DesktopPreviewAutomationPressInputSchema = Schema.Struct({
  ...tab,
  input: PreviewAutomationPressInput
})
export type DesktopPreviewAutomationPressInput = typeof DesktopPreviewAutomationPressInputSchema.Type

export const DesktopPreviewAutomationScrollInputSchema = Schema.Struct({
  ...tab,
  input: PreviewAutomationScrollInput
})
export type DesktopPreviewAutomationScrollInput = typeof DesktopPreviewAutomationScrollInputSchema.Type

export const DesktopPreviewAutomationEvaluateInputSchema = Schema.Struct({
  ...tab,
  input: PreviewAutomationEvaluateInput
})
export type DesktopPreviewAutomationEvaluateInput = typeof DesktopPreviewAutomationEvaluateInputSchema.Type

export const DesktopPreviewAutomationWaitForInputSchema = Schema.Struct({
  ...tab,
  input: PreviewAutomationWaitForInput
})
export type DesktopPreviewAutomationWaitForInput = typeof DesktopPreviewAutomationWaitForInputSchema.Type

/** The global name by which a page's recording is started. */
export const DESKTOP_PREVIEW_RECORDING_CAPTURE_TRIGGER = "__orvelDesktopPreviewRecordingCapture"

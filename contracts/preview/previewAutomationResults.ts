import * as Schema from "effect/Schema"
import { PreviewAutomationColorScheme } from "./previewAutomation.ts"
import { PreviewViewportSetting } from "./previewDisplay.ts"
import { PreviewRenderedViewportSize, PreviewTabId } from "./previewSessions.ts"

/** The browser of a thread, as its agent sees it. */
export const PreviewAutomationStatus = Schema.Struct({
  available: Schema.Boolean,
  /** Whether the user sees the browser, too. */
  visible: Schema.Boolean,
  tabId: Schema.NullOr(PreviewTabId),
  url: Schema.NullOr(Schema.String),
  title: Schema.NullOr(Schema.String),
  loading: Schema.Boolean,
  viewportSetting: Schema.optionalKey(PreviewViewportSetting),
  viewport: Schema.optionalKey(PreviewRenderedViewportSize)
})
export type PreviewAutomationStatus = typeof PreviewAutomationStatus.Type

export const PreviewAutomationResizeResult = Schema.Struct({
  tabId: PreviewTabId,
  setting: PreviewViewportSetting,
  viewport: PreviewRenderedViewportSize
})
export type PreviewAutomationResizeResult = typeof PreviewAutomationResizeResult.Type

export const PreviewAutomationSetColorSchemeResult = Schema.Struct({
  tabId: PreviewTabId,
  colorScheme: PreviewAutomationColorScheme
})
export type PreviewAutomationSetColorSchemeResult = typeof PreviewAutomationSetColorSchemeResult.Type

export const PreviewAutomationElement = Schema.Struct({
  tag: Schema.String,
  role: Schema.NullOr(Schema.String),
  name: Schema.String,
  selector: Schema.String,
  x: Schema.Finite,
  y: Schema.Finite,
  width: Schema.Finite,
  height: Schema.Finite
})
export type PreviewAutomationElement = typeof PreviewAutomationElement.Type

export const PreviewAutomationConsoleEntry = Schema.Struct({
  level: Schema.String,
  text: Schema.String,
  timestamp: Schema.String,
  source: Schema.optionalKey(Schema.String)
})
export type PreviewAutomationConsoleEntry = typeof PreviewAutomationConsoleEntry.Type

export const PreviewAutomationNetworkEntry = Schema.Struct({
  url: Schema.String,
  method: Schema.String,
  /** The HTTP status. Null if no answer came. */
  status: Schema.NullOr(Schema.Finite),
  failed: Schema.Boolean,
  errorText: Schema.optionalKey(Schema.String),
  timestamp: Schema.String
})
export type PreviewAutomationNetworkEntry = typeof PreviewAutomationNetworkEntry.Type

export const PreviewAutomationActionEvent = Schema.Struct({
  id: Schema.String,
  action: Schema.String,
  status: Schema.Literals(["running", "succeeded", "failed", "interrupted"]),
  startedAt: Schema.String,
  completedAt: Schema.optionalKey(Schema.String),
  error: Schema.optionalKey(Schema.String)
})
export type PreviewAutomationActionEvent = typeof PreviewAutomationActionEvent.Type

/** What an agent is shown of a page. */
export const PreviewAutomationSnapshot = Schema.Struct({
  url: Schema.String,
  title: Schema.String,
  loading: Schema.Boolean,
  visibleText: Schema.String,
  interactiveElements: Schema.Array(PreviewAutomationElement),
  accessibilityTree: Schema.Unknown,
  consoleEntries: Schema.Array(PreviewAutomationConsoleEntry),
  networkEntries: Schema.Array(PreviewAutomationNetworkEntry),
  actionTimeline: Schema.Array(PreviewAutomationActionEvent),
  screenshot: Schema.Struct({
    mimeType: Schema.Literal("image/png"),
    data: Schema.String,
    width: Schema.Int,
    height: Schema.Int
  })
})
export type PreviewAutomationSnapshot = typeof PreviewAutomationSnapshot.Type

/** Saving a long recording outlasts the time that an agent may ask for. */
export const PREVIEW_RECORDING_STOP_TIMEOUT_MS = 2 * 60 * 1000

export const PreviewAutomationRecordingStatus = Schema.Struct({
  tabId: PreviewTabId,
  recording: Schema.Boolean,
  startedAt: Schema.NullOr(Schema.String)
})
export type PreviewAutomationRecordingStatus = typeof PreviewAutomationRecordingStatus.Type

/** A recording as saved on the desktop. */
export const PreviewAutomationRecordingArtifact = Schema.Struct({
  id: Schema.String,
  tabId: PreviewTabId,
  path: Schema.String,
  mimeType: Schema.String,
  sizeBytes: Schema.Int,
  createdAt: Schema.String
})
export type PreviewAutomationRecordingArtifact = typeof PreviewAutomationRecordingArtifact.Type

import * as Schema from "effect/Schema"
import { SnapShotSource } from "../orchestration/snapShotSource.ts"
import { TrimmedNonEmptyString } from "../schema.ts"
import { SnapShotShortcut } from "../settings/snapShotShortcut.ts"

// A snap-shot is a picture of another program's window that becomes an attachment of a message.

export const DesktopSnapShotMode = Schema.Literals(["direct", "portal", "unavailable"])
export type DesktopSnapShotMode = typeof DesktopSnapShotMode.Type

/** The extension of GNOME Shell that takes the pictures there. */
export const DesktopCaptureExtensionState = Schema.Struct({
  status: Schema.Literals([
    "not-installed",
    "disabled",
    "enabled",
    "restart-required",
    "update-required",
    "extensions-disabled",
    "unsupported",
    "error"
  ]),
  message: Schema.String
})
export type DesktopCaptureExtensionState = typeof DesktopCaptureExtensionState.Type

/** The helper program for snap-shots on KDE or Hyprland. */
export const DesktopCaptureHelperState = Schema.Struct({
  status: Schema.Literals(["not-installed", "update-required", "ready", "error"]),
  message: Schema.String,
  feedbackAvailable: Schema.optionalKey(Schema.Boolean)
})
export type DesktopCaptureHelperState = typeof DesktopCaptureHelperState.Type

export const DesktopSnapShotSetupAction = Schema.Literals([
  "install-extension",
  "enable-extension",
  "disable-extension",
  "install-kde-helper",
  "remove-kde-helper",
  "install-hyprland-helper",
  "remove-hyprland-helper",
  "test-mac-capture",
  "allow-screen-recording",
  "allow-accessibility",
  "retry-shortcut"
])
export type DesktopSnapShotSetupAction = typeof DesktopSnapShotSetupAction.Type

const operation = Schema.Literals(["install", "remove"])

/** Asks to write the shortcut into the desktop's configuration file, or to take it out. */
export const DesktopCaptureConfigRequest = Schema.Struct({
  operation,
  /** True to let the user pick the configuration file. */
  chooseFile: Schema.Boolean,
  shortcut: Schema.optionalKey(Schema.String.check(Schema.isMaxLength(80)))
})
export type DesktopCaptureConfigRequest = typeof DesktopCaptureConfigRequest.Type

/** The change as the user sees it before it is made. */
export const DesktopCaptureConfigPreview = Schema.Struct({
  id: Schema.String,
  path: Schema.String,
  /** The path to which `path` leads after following links. */
  resolvedPath: Schema.String,
  before: Schema.String,
  after: Schema.String,
  shortcut: Schema.String,
  operation
})
export type DesktopCaptureConfigPreview = typeof DesktopCaptureConfigPreview.Type

export const DesktopCaptureConfigApplied = Schema.Struct({
  backupPath: Schema.NullOr(Schema.String),
  warning: Schema.NullOr(Schema.String)
})
export type DesktopCaptureConfigApplied = typeof DesktopCaptureConfigApplied.Type

export const DesktopSnapShotState = Schema.Struct({
  mode: DesktopSnapShotMode,
  windows: Schema.optionalKey(Schema.Boolean),
  linuxDesktop: Schema.optionalKey(Schema.Literals(["gnome", "kde", "niri", "hyprland"])),
  linuxBackend: Schema.optionalKey(
    Schema.Literals(["screenshot-portal", "gnome-extension", "niri", "kde", "hyprland", "picker"])
  ),
  linuxFeedbackAvailable: Schema.optionalKey(Schema.Boolean),
  shortcut: SnapShotShortcut,
  shortcutRegistered: Schema.Boolean,
  shortcutPending: Schema.optionalKey(Schema.Boolean),
  shortcutCanRetry: Schema.optionalKey(Schema.Boolean),
  shortcutLabel: Schema.optionalKey(Schema.String),
  shortcutMessage: Schema.NullOr(Schema.String),
  shortcutBinding: Schema.optionalKey(Schema.String),
  shortcutConfigPath: Schema.optionalKey(Schema.String),
  shortcutActionRegistered: Schema.optionalKey(Schema.Boolean),
  gnomeExtension: Schema.optionalKey(DesktopCaptureExtensionState),
  kdeHelper: Schema.optionalKey(DesktopCaptureHelperState),
  hyprlandHelper: Schema.optionalKey(DesktopCaptureHelperState),
  macPermissions: Schema.optionalKey(
    Schema.Struct({ screenRecording: Schema.Boolean, accessibility: Schema.Boolean })
  ),
  /** True once the shortcut was seen to work. */
  shortcutVerified: Schema.optionalKey(Schema.Boolean),
  message: Schema.NullOr(Schema.String)
})
export type DesktopSnapShotState = typeof DesktopSnapShotState.Type

export const DesktopSnapShotShortcutAvailability = Schema.Struct({
  available: Schema.Boolean,
  message: Schema.NullOr(Schema.String)
})
export type DesktopSnapShotShortcutAvailability = typeof DesktopSnapShotShortcutAvailability.Type

export const DesktopSnapShotId = TrimmedNonEmptyString.check(
  Schema.isMaxLength(64),
  Schema.isPattern(/^[a-f0-9-]+$/i)
)
export type DesktopSnapShotId = typeof DesktopSnapShotId.Type

export const DesktopSnapShotEvent = Schema.Union([
  Schema.Struct({ type: Schema.Literal("requested"), id: DesktopSnapShotId }),
  Schema.Struct({ type: Schema.Literal("started"), id: DesktopSnapShotId }),
  Schema.Struct({ type: Schema.Literal("ready"), id: DesktopSnapShotId }),
  Schema.Struct({ type: Schema.Literal("failed"), id: Schema.optionalKey(DesktopSnapShotId) }),
  Schema.Struct({ type: Schema.Literal("shortcut-changed") })
])
export type DesktopSnapShotEvent = typeof DesktopSnapShotEvent.Type

/** A picture that waits to be attached. */
export const DesktopPendingSnapShot = Schema.Struct({
  id: DesktopSnapShotId,
  name: Schema.String,
  mimeType: Schema.Literal("image/png"),
  sizeBytes: Schema.Int,
  source: SnapShotSource
})
export type DesktopPendingSnapShot = typeof DesktopPendingSnapShot.Type

export const DesktopSnapShot = Schema.Struct({ ...DesktopPendingSnapShot.fields, dataUrl: Schema.String })
export type DesktopSnapShot = typeof DesktopSnapShot.Type

/** Where in the window the picture flies to. */
export const DesktopSnapShotAnimationDestination = Schema.Struct({
  id: DesktopSnapShotId,
  viewportFrame: Schema.Struct({
    x: Schema.Finite,
    y: Schema.Finite,
    width: Schema.Finite,
    height: Schema.Finite
  }),
  backgroundColor: Schema.String,
  borderColor: Schema.String,
  borderWidth: Schema.Finite,
  cornerRadius: Schema.Finite,
  details: Schema.optionalKey(
    Schema.Struct({
      appName: SnapShotSource.fields.appName,
      windowTitle: SnapShotSource.fields.windowTitle,
      appIconDataUrl: SnapShotSource.fields.appIconDataUrl
    })
  )
})
export type DesktopSnapShotAnimationDestination = typeof DesktopSnapShotAnimationDestination.Type

import * as Schema from "effect/Schema"
import { Tree } from "../schema.ts"

const menuItemFields = {
  id: Schema.String,
  label: Schema.String,
  destructive: Schema.optionalKey(Schema.Boolean),
  disabled: Schema.optionalKey(Schema.Boolean),
  /** A heading, which cannot be chosen. */
  header: Schema.optionalKey(Schema.Boolean),
  icon: Schema.optionalKey(Schema.String),
  separatorBefore: Schema.optionalKey(Schema.Boolean)
}

export interface ContextMenuItem extends Schema.Schema.Type<Schema.Struct<typeof menuItemFields>> {
  readonly children?: ReadonlyArray<ContextMenuItem>
}

const MenuItem = Schema.Struct({
  ...menuItemFields,
  children: Schema.optionalKey(Schema.Array(Schema.suspend((): Schema.Codec<ContextMenuItem> => MenuItem)))
})

/** An entry of a native menu, with those of its submenu. */
export const ContextMenuItemSchema = Tree(MenuItem)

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

export const DesktopThemeSchema = Schema.Literals(["light", "dark", "system"])
export type DesktopTheme = typeof DesktopThemeSchema.Type

export const DesktopUpdateChannelSchema = Schema.Literals(["latest", "nightly"])
export type DesktopUpdateChannel = typeof DesktopUpdateChannelSchema.Type

export const DesktopAppStageLabelSchema = Schema.Literals(["Alpha", "Dev", "Nightly"])
export type DesktopAppStageLabel = typeof DesktopAppStageLabelSchema.Type

export const DesktopAppBrandingSchema = Schema.Struct({
  /** The name without its stage. */
  baseName: Schema.String,
  stageLabel: DesktopAppStageLabelSchema,
  displayName: Schema.String
})
export type DesktopAppBranding = typeof DesktopAppBrandingSchema.Type

export const DesktopUpdateReleaseNoteSchema = Schema.Struct({
  version: Schema.String,
  items: Schema.Array(Schema.String),
  /** Of the whole release; `items` may hold fewer. */
  totalItems: Schema.Finite
})
export type DesktopUpdateReleaseNote = typeof DesktopUpdateReleaseNoteSchema.Type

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
  omittedReleaseCount: Schema.Finite,
  downloadPercent: Schema.NullOr(Schema.Finite),
  checkedAt: Schema.NullOr(Schema.String),
  message: Schema.NullOr(Schema.String),
  /** The step that failed. */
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

export const PickFolderOptionsSchema = Schema.Struct({
  initialPath: Schema.optionalKey(Schema.NullOr(Schema.String)),
  targetEnvironmentId: Schema.optionalKey(Schema.String)
})
export type PickFolderOptions = typeof PickFolderOptionsSchema.Type

export const PickedThemeFileSchema = Schema.Struct({
  name: Schema.String,
  size: Schema.Finite,
  text: Schema.String
})
export type PickedThemeFile = typeof PickedThemeFileSchema.Type

/** A page of the operating system's settings that the program can open. */
export const SystemSettingsPaneSchema = Schema.Literals(["full-disk-access"])
export type SystemSettingsPane = typeof SystemSettingsPaneSchema.Type

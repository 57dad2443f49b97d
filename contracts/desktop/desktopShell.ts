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

export const DesktopThemeSchema = Schema.Literals(["light", "dark", "system"])
export type DesktopTheme = typeof DesktopThemeSchema.Type

export const DesktopAppStageLabelSchema = Schema.Literals(["Alpha", "Dev", "Nightly"])
export type DesktopAppStageLabel = typeof DesktopAppStageLabelSchema.Type

export const DesktopAppBrandingSchema = Schema.Struct({
  /** The name of the program without a stage such as "Alpha". */
  baseName: Schema.String,
  stageLabel: DesktopAppStageLabelSchema,
  displayName: Schema.String
})
export type DesktopAppBranding = typeof DesktopAppBrandingSchema.Type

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

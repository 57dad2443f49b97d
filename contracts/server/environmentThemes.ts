import * as Schema from "effect/Schema"
import { textUpTo } from "../schema.ts"

/** "#" and three or six hexadecimal digits. */
export const EnvironmentThemeColor = Schema.String.check(
  Schema.isPattern(/^#(?:[0-9a-fA-F]{3}|[0-9a-fA-F]{6})$/)
)
export type EnvironmentThemeColor = typeof EnvironmentThemeColor.Type

/** The id of a computer's theme. "system", "light" and "dark" are refused: every client has themes with these names. */
export const EnvironmentThemeId = Schema.String.check(
  Schema.isPattern(/^(?!(?:system|light|dark)$)[a-z0-9](?:[a-z0-9-]{0,47})$/)
)
export type EnvironmentThemeId = typeof EnvironmentThemeId.Type

/** Colours by role. Whether a value is a colour is for the reader to find out. */
const ColorMap = Schema.Record(Schema.String, textUpTo(64)).check(
  Schema.isPropertyNames(Schema.String.check(Schema.isPattern(/^[a-zA-Z][a-zA-Z0-9]{0,63}$/)))
)

export const EnvironmentThemeFile = Schema.Struct({
  version: Schema.optionalKey(Schema.Literal(1)),
  name: textUpTo(48),
  appearance: Schema.Literals(["light", "dark"]),
  canvas: Schema.optionalKey(EnvironmentThemeColor),
  accent: Schema.optionalKey(EnvironmentThemeColor),
  colors: Schema.optionalKey(ColorMap),
  variants: Schema.optionalKey(
    Schema.Struct({ light: Schema.optionalKey(ColorMap), dark: Schema.optionalKey(ColorMap) })
  )
})
export type EnvironmentThemeFile = typeof EnvironmentThemeFile.Type

/** A colour scheme that a computer offers its clients. */
export const EnvironmentTheme = Schema.Struct({ id: EnvironmentThemeId, ...EnvironmentThemeFile.fields })
export type EnvironmentTheme = typeof EnvironmentTheme.Type

/** Whether there is enough to draw a theme from. */
export const environmentThemeFileHasColors = (theme: EnvironmentThemeFile): boolean =>
  (theme.canvas !== undefined && theme.accent !== undefined) || Object.keys(theme.colors ?? {}).length > 0

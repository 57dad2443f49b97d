import { EMBER_THEME } from "./emberTheme"
import { GROVE_THEME } from "./groveTheme"
import { IRIS_THEME } from "./irisTheme"
import { OCEAN_THEME } from "./oceanTheme"
import { ORVEL_CHAT_THEME } from "./orvelChatTheme"
import type { BuiltInTheme } from "./theme"

/** The built-in themes, in the order of their cards. An unknown id gets the first one. */
export const BUILT_IN_THEMES = [
  ORVEL_CHAT_THEME,
  GROVE_THEME,
  OCEAN_THEME,
  EMBER_THEME,
  IRIS_THEME
] as const satisfies ReadonlyArray<BuiltInTheme>

export const findBuiltInTheme = (themeId: string): BuiltInTheme =>
  BUILT_IN_THEMES.find((theme) => theme.id === themeId) ?? ORVEL_CHAT_THEME

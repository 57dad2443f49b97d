import {
  boolean,
  type Chosen,
  type ChosenPatch,
  definePreferences,
  number,
  oneOf
} from "../../persistence/preferences/preferences"
import { MOBILE_THEME_IDS, MOBILE_THEME_MODES } from "../colours/themeChoice"

const theme = oneOf(...MOBILE_THEME_IDS)

const fields = {
  /** The theme of the appearance that was on the screen last. */
  themeId: theme,
  lightThemeId: theme,
  darkThemeId: theme,
  themeMode: oneOf(...MOBILE_THEME_MODES),
  materialYouStyleLayoutEnabled: boolean,
  baseFontSize: number,
  /** The text size, as older installations stored it. */
  markdownFontSize: number
}

export const themePreferences = definePreferences(fields)

/** All that is needed to draw the app as the user wants it. A copy is stored for the first picture of the next start. */
export type ThemePreferences = Chosen<typeof fields>

export type ThemePreferencesPatch = ChosenPatch<typeof fields>

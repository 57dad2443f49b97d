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
  /** Where older installations kept the size. */
  markdownFontSize: number
}

export const themePreferences = definePreferences(fields)

/** Nothing else is needed to draw as the user wants it: the next start keeps a copy, and draws by that. */
export type ThemePreferences = Chosen<typeof fields>

export type ThemePreferencesPatch = ChosenPatch<typeof fields>

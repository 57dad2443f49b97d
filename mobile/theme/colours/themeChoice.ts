import { BUILT_IN_THEMES, findBuiltInTheme } from "../catalogue/builtInThemes"
import { getThemeColorsForAppearance, type ThemeAppearance } from "../catalogue/theme"
import { CATALOGUE_THEME_IDS, MOBILE_DEFAULT_THEME_ID } from "../catalogue/themeIds"
import { STANDARD_THEME_PREVIEW_COLORS, type ThemePreviewColors } from "../catalogue/themePreview"
import { themeColorToNativeColor } from "./nativeColor"

export const DEFAULT_MOBILE_THEME_ID = MOBILE_DEFAULT_THEME_ID

/** Every theme that a user can choose. "material-you" takes the phone's own colours. */
export const MOBILE_THEME_IDS = [...CATALOGUE_THEME_IDS, "material-you"] as const
export type MobileThemeId = (typeof MOBILE_THEME_IDS)[number]

export const MOBILE_THEME_MODES = ["light", "dark", "system"] as const
export type MobileThemeMode = (typeof MOBILE_THEME_MODES)[number]

/** The theme cards, in the order in which they are shown. */
export const MOBILE_THEME_OPTIONS: ReadonlyArray<{ readonly id: MobileThemeId; readonly label: string }> = [
  { id: DEFAULT_MOBILE_THEME_ID, label: "梧岚" },
  { id: "material-you", label: "Material You" },
  ...BUILT_IN_THEMES.map(({ id, label }) => ({ id, label }))
]

export type MobileThemeIdPair = Readonly<Record<ThemeAppearance, MobileThemeId>>

/** What a choice writes into the preferences. `themeId` names the theme that is on screen after it. */
export interface MobileThemePreferencePatch {
  readonly lightThemeId: MobileThemeId
  readonly darkThemeId: MobileThemeId
  readonly themeId: MobileThemeId
}

export const normalizeMobileThemeId = (value: unknown): MobileThemeId =>
  MOBILE_THEME_IDS.find((id) => id === value) ?? DEFAULT_MOBILE_THEME_ID

export const normalizeMobileThemeMode = (value: unknown): MobileThemeMode =>
  MOBILE_THEME_MODES.find((mode) => mode === value) ?? "system"

/** Each appearance has its own theme; one that was never chosen follows `themeId`. */
export const resolveMobileThemeIds = (preferences: {
  readonly themeId?: unknown
  readonly lightThemeId?: unknown
  readonly darkThemeId?: unknown
}): MobileThemeIdPair => {
  const { themeId, lightThemeId = themeId, darkThemeId = themeId } = preferences
  return { light: normalizeMobileThemeId(lightThemeId), dark: normalizeMobileThemeId(darkThemeId) }
}

export const createMobileThemeSelectionPatch = (
  current: MobileThemeIdPair,
  shownAppearance: ThemeAppearance,
  chosenAppearance: ThemeAppearance,
  themeId: MobileThemeId
): MobileThemePreferencePatch => {
  const next = { ...current, [chosenAppearance]: themeId }
  return { lightThemeId: next.light, darkThemeId: next.dark, themeId: next[shownAppearance] }
}

export const createMobileThemePairPatch = (themeId: MobileThemeId): MobileThemePreferencePatch => ({
  lightThemeId: themeId,
  darkThemeId: themeId,
  themeId
})

export const getMobileThemePreviewColors = (
  themeId: string,
  appearance: ThemeAppearance
): ThemePreviewColors => {
  if (themeId === DEFAULT_MOBILE_THEME_ID || themeId === "material-you") {
    return STANDARD_THEME_PREVIEW_COLORS[appearance]
  }
  const theme = findBuiltInTheme(themeId)
  const colors = getThemeColorsForAppearance(theme, appearance) ?? theme.colors
  return {
    canvas: themeColorToNativeColor(colors.canvas),
    accent: themeColorToNativeColor(colors.accent),
    messageAction: themeColorToNativeColor(colors.messageAction)
  }
}

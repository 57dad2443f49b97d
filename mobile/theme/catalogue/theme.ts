import type { BuiltInThemeId } from "./themeIds"

export type ThemeAppearance = "light" | "dark"

export const THEME_COLOR_ROLES = [
  "canvas",
  "chrome",
  "toolbar",
  "toolbarForeground",
  "toolbarBorder",
  "toolbarControl",
  "toolbarControlForeground",
  "toolbarControlHover",
  "surface",
  "surfaceRaised",
  "surfaceOverlay",
  "text",
  "textMuted",
  "border",
  "input",
  "focus",
  "accent",
  "accentForeground",
  "secondary",
  "secondaryForeground",
  "muted",
  "mutedForeground",
  "placeholder",
  "secondaryLabel",
  "iconMuted",
  "error",
  "errorForeground",
  "errorSurface",
  "warning",
  "warningForeground",
  "warningSurface",
  "update",
  "updateForeground",
  "updateSurface",
  "accentSurface",
  "accentSurfaceForeground",
  "messageSurface",
  "messageForeground",
  "messageAction",
  "messageActionForeground",
  "messageActionHover",
  "codeBackground",
  "codeForeground",
  "sidebar",
  "sidebarForeground",
  "sidebarMutedForeground",
  "sidebarControlSurface",
  "sidebarRowHover",
  "sidebarRowActive",
  "sidebarRowSelected",
  "sidebarBorder",
  "terminalBackground",
  "terminalForeground",
  "terminalCursor",
  "terminalSelection",
  "terminalScrollbar",
  "terminalScrollbarHover"
] as const

export type ThemeColorRole = (typeof THEME_COLOR_ROLES)[number]

/** Every role with its colour, such as "oklch(0.98 0.01 325)" or "#141619". */
export type ThemeColors = Readonly<Record<ThemeColorRole, string>>

export interface BuiltInTheme {
  readonly id: BuiltInThemeId
  /** The name on the theme's card. */
  readonly label: string
  /** The appearance that `colors` is made for; the other one stands in `variants`. */
  readonly appearance: ThemeAppearance
  readonly colors: ThemeColors
  readonly variants?: Partial<Record<ThemeAppearance, ThemeColors>>
  readonly sidebarArtwork: boolean
}

/** A theme without colours for an appearance gives null; it then shows its own colours there too. */
export const getThemeColorsForAppearance = (
  theme: Pick<BuiltInTheme, "appearance" | "colors" | "variants">,
  appearance: ThemeAppearance
): ThemeColors | null =>
  appearance === theme.appearance ? theme.colors : (theme.variants?.[appearance] ?? null)

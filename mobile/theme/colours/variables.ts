import { findBuiltInTheme } from "../catalogue/builtInThemes"
import {
  getThemeColorsForAppearance,
  type ThemeAppearance,
  type ThemeColorRole,
  type ThemeColors
} from "../catalogue/theme"
import { readableOn, themeColorToNativeColor, themeColorWithAlpha } from "./nativeColor"

type Paint = ThemeColorRole | "black" | "link" | "skillForeground"

/** Which colour of a theme each variable shows, with its alpha, and a second one where dark differs. */
const VARIABLE_SOURCES = {
  "--color-screen": ["canvas"],
  "--color-sheet": ["chrome", 0.98],
  "--color-sheet-solid": ["chrome"],
  "--color-card": ["surfaceRaised"],
  "--color-card-alt": ["surface"],
  "--color-card-translucent": ["surfaceRaised", 0.8],
  "--color-thread-canvas": ["surface"],
  "--color-thread-selected": ["surfaceRaised"],
  "--color-thread-selected-foreground": ["text"],
  "--color-thread-selected-foreground-muted": ["textMuted"],
  "--color-composer-panel": ["surface", 0.88, 0.92],
  "--color-composer-surface": ["surfaceRaised", 0.94, 0.9],
  "--color-composer-border": ["border", 0.54, 0.46],
  "--color-foreground": ["text"],
  "--color-foreground-secondary": ["textMuted"],
  "--color-foreground-muted": ["mutedForeground"],
  "--color-foreground-tertiary": ["secondaryLabel"],
  "--color-border": ["border"],
  "--color-border-subtle": ["border", 0.7],
  "--color-separator": ["border", 0.55],
  "--color-subtle": ["muted"],
  "--color-subtle-strong": ["secondary"],
  "--color-inline-skill-background": ["accentSurface"],
  "--color-inline-skill-border": ["accent", 0.42],
  "--color-inline-skill-foreground": ["accentSurfaceForeground"],
  "--color-primary": ["accent"],
  "--color-primary-foreground": ["accentForeground"],
  "--color-primary-shadow": ["black"],
  "--color-secondary": ["secondary"],
  "--color-secondary-foreground": ["secondaryForeground"],
  "--color-secondary-border": ["border"],
  "--color-switch-active-track": ["accent"],
  "--color-switch-active-thumb": ["accentForeground"],
  "--color-switch-inactive-track": ["secondary"],
  "--color-switch-inactive-thumb": ["mutedForeground"],
  "--color-warning": ["warningSurface"],
  "--color-warning-border": ["warning", 0.32],
  "--color-warning-foreground": ["warningForeground"],
  "--color-danger": ["errorSurface"],
  "--color-danger-border": ["error", 0.32],
  "--color-danger-foreground": ["errorForeground"],
  "--color-input": ["surfaceRaised"],
  "--color-input-border": ["input"],
  "--color-sidebar-search": ["sidebarControlSurface"],
  "--color-placeholder": ["placeholder"],
  "--color-icon": ["text"],
  "--color-icon-muted": ["iconMuted"],
  "--color-icon-subtle": ["secondaryLabel"],
  "--color-header": ["toolbar", 0.97],
  "--color-header-border": ["toolbarBorder"],
  "--color-glass-surface": ["surfaceOverlay", 0.74],
  "--color-glass-tint": ["surfaceOverlay", 0.22],
  "--color-status-bar": ["canvas"],
  "--color-md-body": ["text"],
  "--color-md-strong": ["toolbarForeground"],
  "--color-md-link": ["link"],
  "--color-md-blockquote-border": ["border"],
  "--color-md-blockquote-bg": ["muted"],
  "--color-md-code-bg": ["codeBackground"],
  "--color-md-code-text": ["codeForeground"],
  "--color-md-inline-code": ["codeForeground"],
  "--color-md-user-code-bg": ["messageForeground", 0.18],
  "--color-md-user-code-text": ["messageForeground"],
  "--color-md-user-fence-bg": ["black", 0.16, 0.28],
  "--color-md-user-fence-text": ["messageForeground"],
  "--color-md-hr": ["border"],
  "--color-user-bubble": ["messageSurface"],
  "--color-user-bubble-foreground": ["messageForeground"],
  "--color-user-bubble-foreground-muted": ["messageForeground", 0.78],
  "--color-user-bubble-skill-foreground": ["skillForeground"],
  "--color-backdrop": ["black", 0.22, 0.48],
  "--color-drawer": ["sidebar", 0.99],
  "--color-drawer-shadow": ["black", 0.12, 0.32],
  "--color-dot-separator": ["textMuted", 0.35],
  "--color-wordmark": ["text"],
  "--color-chevron": ["textMuted", 0.42],
  "--color-composer-control": ["muted"],
  "--color-send": ["messageAction"],
  "--color-send-disabled": ["messageAction", 0.35, 0.4],
  "--color-send-foreground": ["messageActionForeground"]
} as const satisfies Record<`--color-${string}`, readonly [Paint, number?, number?]>

export type MobileThemeVariableName = keyof typeof VARIABLE_SOURCES

/** The colours that screens draw with. A class names them without "--color-", as in "bg-screen". */
export type MobileThemeVariables = Readonly<Record<MobileThemeVariableName, string>>

export const MOBILE_THEME_VARIABLE_NAMES = Object.keys(
  VARIABLE_SOURCES
) as ReadonlyArray<MobileThemeVariableName>

export const createMobileThemeVariables = (
  colors: ThemeColors,
  appearance: ThemeAppearance
): MobileThemeVariables => {
  const native = (role: ThemeColorRole) => themeColorToNativeColor(colors[role])
  const paint = (source: Paint) => {
    if (source === "black") return "#000000"
    if (source === "skillForeground") return readableOn(native("messageSurface"), native("messageAction"))
    // Accents are made as the background of text. As text on the dark canvas, one of them could hardly be seen.
    if (source === "link") return readableOn(native("canvas"), native("accent"), 3)
    return native(source)
  }
  const variables: Partial<Record<MobileThemeVariableName, string>> = {}
  for (const name of MOBILE_THEME_VARIABLE_NAMES) {
    const [source, lightAlpha, darkAlpha = lightAlpha]: readonly [Paint, number?, number?] =
      VARIABLE_SOURCES[name]
    const alpha = appearance === "dark" ? darkAlpha : lightAlpha
    variables[name] = alpha === undefined ? paint(source) : themeColorWithAlpha(paint(source), alpha)
  }
  return variables as MobileThemeVariables
}

/** The colours of a built-in theme; an id that names none gets those of the first one. */
export const getMobileThemeVariables = (
  themeId: string,
  appearance: ThemeAppearance
): MobileThemeVariables => {
  const theme = findBuiltInTheme(themeId)
  return createMobileThemeVariables(
    getThemeColorsForAppearance(theme, appearance) ?? theme.colors,
    appearance
  )
}

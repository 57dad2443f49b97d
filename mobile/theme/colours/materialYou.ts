import { argbFromHex, Hct, hexFromArgb } from "@material/material-color-utilities"
import type { ThemeAppearance } from "../catalogue/theme"
import type { MobileThemeVariableName, MobileThemeVariables } from "./variables"

/** The roles of the phone's own colour scheme that the app draws with. */
export const SYSTEM_COLOR_ROLES = [
  "surface",
  "surfaceContainerLowest",
  "surfaceContainerLow",
  "surfaceContainer",
  "surfaceContainerHigh",
  "surfaceContainerHighest",
  "onSurface",
  "onSurfaceVariant",
  "outline",
  "outlineVariant",
  "primary",
  "onPrimary",
  "primaryContainer",
  "inversePrimary",
  "secondaryContainer",
  "onSecondaryContainer",
  "tertiary",
  "tertiaryContainer",
  "onTertiaryContainer",
  "errorContainer",
  "onErrorContainer",
  "scrim"
] as const

type SystemColorRole = (typeof SYSTEM_COLOR_ROLES)[number]
export type SystemColorPalette = Readonly<Record<SystemColorRole, string>>
export type SystemColorPalettes = Readonly<Record<ThemeAppearance, SystemColorPalette>>

const HEX_WITH_ALPHA = /^#([0-9a-f]{6})(?:[0-9a-f]{2})?$/i

const withAlpha = (color: string, alpha: number): string => {
  const digits = HEX_WITH_ALPHA.exec(color)?.[1]
  const pair = Math.round(alpha * 255)
    .toString(16)
    .toUpperCase()
    .padStart(2, "0")
  return digits ? `#${digits}${pair}` : color
}

/** The same hue at another lightness, from 0 for black to 100 for white. */
const withTone = (color: string, tone: number): string => {
  const digits = HEX_WITH_ALPHA.exec(color)?.[1]
  if (!digits) return color
  const { hue, chroma } = Hct.fromInt(argbFromHex(digits))
  return `${hexFromArgb(Hct.from(hue, chroma, tone).toInt()).toUpperCase()}FF`
}

type Paint = SystemColorRole | "bodyText" | "bubble" | "onBubble"

/**
 * Which system colour each variable shows, with its alpha, and a second one where dark differs.
 * Warnings, inline code, the composer's controls and the send button keep the default theme's colours.
 */
const VARIABLE_SOURCES: Partial<Record<MobileThemeVariableName, readonly [Paint, number?, number?]>> = {
  "--color-screen": ["surface"],
  "--color-sheet": ["surfaceContainerLow", 0.98],
  "--color-sheet-solid": ["surfaceContainerLow"],
  "--color-card": ["surfaceContainer"],
  "--color-card-alt": ["surfaceContainerHigh"],
  "--color-card-translucent": ["surfaceContainer", 0.8],
  "--color-thread-canvas": ["surfaceContainerLow"],
  "--color-thread-selected": ["surfaceContainer"],
  "--color-thread-selected-foreground": ["onSurface"],
  "--color-thread-selected-foreground-muted": ["onSurfaceVariant"],
  "--color-composer-panel": ["surfaceContainerLow", 0.88, 0.92],
  "--color-composer-surface": ["surfaceContainerHigh", 0.94, 0.9],
  "--color-composer-border": ["outlineVariant", 0.46, 0.34],
  "--color-foreground": ["onSurface"],
  "--color-foreground-secondary": ["onSurfaceVariant"],
  "--color-foreground-muted": ["onSurfaceVariant"],
  "--color-foreground-tertiary": ["onSurfaceVariant", 0.58],
  "--color-border": ["outlineVariant", 0.65, 0.5],
  "--color-border-subtle": ["outlineVariant", 0.46, 0.34],
  "--color-separator": ["outlineVariant", 0.34, 0.24],
  "--color-subtle": ["onSurface", 0.05],
  "--color-subtle-strong": ["onSurface", 0.1],
  "--color-inline-skill-background": ["tertiaryContainer", 0.52],
  "--color-inline-skill-border": ["tertiary", 0.38],
  "--color-inline-skill-foreground": ["onTertiaryContainer"],
  "--color-primary": ["primary"],
  "--color-primary-foreground": ["onPrimary"],
  "--color-primary-shadow": ["scrim", 0.18, 0.22],
  "--color-secondary": ["secondaryContainer"],
  "--color-secondary-foreground": ["onSecondaryContainer"],
  "--color-secondary-border": ["outlineVariant", 0.56, 0.42],
  "--color-switch-active-track": ["primary"],
  "--color-switch-active-thumb": ["onPrimary"],
  "--color-switch-inactive-track": ["surfaceContainerHighest"],
  "--color-switch-inactive-thumb": ["outline"],
  "--color-danger": ["errorContainer"],
  "--color-danger-border": ["onErrorContainer", 0.5, 0.42],
  "--color-danger-foreground": ["onErrorContainer"],
  "--color-input": ["surfaceContainerLowest"],
  "--color-input-border": ["outline", 0.5, 0.42],
  "--color-sidebar-search": ["surfaceContainerLowest"],
  "--color-placeholder": ["onSurface", 0.62],
  "--color-icon": ["onSurface"],
  "--color-icon-muted": ["onSurfaceVariant"],
  "--color-icon-subtle": ["onSurfaceVariant", 0.68],
  "--color-header": ["surfaceContainerHigh"],
  "--color-header-border": ["outlineVariant", 0.48, 0.36],
  "--color-glass-surface": ["surfaceContainerHigh", 0.72, 0.78],
  "--color-glass-tint": ["primaryContainer", 0.18, 0.24],
  "--color-status-bar": ["surfaceContainerLow"],
  "--color-md-body": ["bodyText"],
  "--color-md-strong": ["bodyText"],
  "--color-md-link": ["primary"],
  "--color-md-blockquote-border": ["primary", 0.26, 0.34],
  "--color-md-blockquote-bg": ["primaryContainer", 0.2, 0.14],
  "--color-md-code-bg": ["onSurface", 0.06, 0.08],
  "--color-md-code-text": ["onSurface"],
  "--color-md-user-code-bg": ["onBubble", 0.22, 0.18],
  "--color-md-user-code-text": ["onBubble"],
  "--color-md-user-fence-bg": ["onBubble", 0.18, 0.14],
  "--color-md-user-fence-text": ["onBubble"],
  "--color-md-hr": ["outlineVariant", 0.6, 0.48],
  "--color-user-bubble": ["bubble"],
  "--color-user-bubble-foreground": ["onBubble"],
  "--color-user-bubble-foreground-muted": ["onBubble", 0.78],
  "--color-user-bubble-skill-foreground": ["onBubble"],
  "--color-backdrop": ["scrim", 0.22, 0.48],
  "--color-drawer": ["surface"],
  "--color-drawer-shadow": ["scrim", 0.12, 0.32],
  "--color-dot-separator": ["onSurface", 0.2],
  "--color-wordmark": ["onSurface"],
  "--color-chevron": ["onSurface", 0.2]
}

/** Lays the phone's own colours over the default theme's. */
export const materialYouPaletteToMobileThemeVariables = (
  palette: SystemColorPalette,
  appearance: ThemeAppearance,
  baseVariables: MobileThemeVariables
): MobileThemeVariables => {
  const dark = appearance === "dark"
  const paints: Record<Paint, string> = {
    ...palette,
    bodyText: withTone(palette.onSurfaceVariant, dark ? 90 : 10),
    bubble: dark ? withTone(palette.inversePrimary, 30) : palette.primary,
    onBubble: dark ? withTone(palette.inversePrimary, 90) : palette.onPrimary
  }
  const variables: Record<MobileThemeVariableName, string> = { ...baseVariables }
  for (const [name, [source, lightAlpha, darkAlpha = lightAlpha]] of Object.entries(VARIABLE_SOURCES)) {
    const alpha = dark ? darkAlpha : lightAlpha
    variables[name as MobileThemeVariableName] =
      alpha === undefined ? paints[source] : withAlpha(paints[source], alpha)
  }
  return variables
}

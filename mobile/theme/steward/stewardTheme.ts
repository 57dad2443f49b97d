import type { DrawnColors } from "../appearance/appearance"
import { withFollowingRoles } from "../catalogue/palette"
import type { ThemeAppearance } from "../catalogue/theme"
import { ADAPTIVE_COLORS } from "../colours/adaptiveColors"
import { createMobileThemeVariables } from "../colours/variables"
import { stewardPalette } from "./stewardPalette"

// The kit in the steward's colours, so that its rows, buttons, fields and sheets serve there too.

/** Some roles are drawn with an alpha, so their own colours have to be opaque. */
const SOLID = {
  light: { inset: "#f3f6fb", line: "#dfe2e7", glass: "#ffffff", warning: "#c94a38", code: "#1d4ed8" },
  dark: { inset: "#282d39", line: "#41454f", glass: "#1e222a", warning: "#f87171", code: "#93c5fd" }
} as const

const drawnColors = (appearance: ThemeAppearance): DrawnColors => {
  const own = stewardPalette(appearance === "dark")
  const solid = SOLID[appearance]
  const roles = withFollowingRoles({
    canvas: own.skyBottom,
    toolbarForeground: own.fgPrimary,
    toolbarBorder: solid.line,
    surface: solid.inset,
    surfaceRaised: solid.inset,
    surfaceOverlay: solid.glass,
    textMuted: own.fgSecondary,
    border: solid.line,
    input: solid.line,
    accent: own.inkAccent,
    accentForeground: own.inkAccentFg,
    secondary: solid.line,
    secondaryForeground: own.fgSecondary,
    muted: own.cardBtnBg,
    mutedForeground: own.fgMuted,
    placeholder: own.fgMuted,
    iconMuted: own.fgSecondary,
    error: own.danger,
    errorForeground: own.danger,
    errorSurface: own.dangerSoft,
    warning: solid.warning,
    warningForeground: solid.warning,
    warningSurface: own.dangerSoft,
    accentSurface: own.signalSoft,
    accentSurfaceForeground: own.signal,
    messageSurface: own.userBubble,
    messageForeground: own.userBubbleFg,
    messageAction: own.inkAccent,
    codeBackground: own.cardBtnBg,
    codeForeground: own.fgPrimary,
    sidebar: own.skyBottom,
    sidebarControlSurface: own.cardBtnBg
  })
  return {
    ...createMobileThemeVariables(roles, appearance),
    ...ADAPTIVE_COLORS[appearance],
    // A sheet is white where the sky is not.
    "--color-sheet": own.modalBg,
    "--color-sheet-solid": own.modalBg,
    "--color-backdrop": own.modalMask,
    "--color-border-subtle": own.borderHairline,
    "--color-chevron": own.fgMuted,
    "--color-switch-active-track": own.signal,
    "--color-switch-active-thumb": "#ffffff",
    // Links are blue here, while buttons have the dark colour of `accent`.
    "--color-md-link": own.signal,
    "--color-md-inline-code": solid.code
  }
}

export const STEWARD_COLORS = { light: drawnColors("light"), dark: drawnColors("dark") } as const

import type { TextStyle, ViewStyle } from "react-native"
import { useAppearancePreferences } from "../appearance/appearance"

// Signing in and pairing a first computer share one quiet look, which follows light and dark but no theme.

const LIGHT = {
  background: "#ffffff",
  foreground: "#0d0d0d",
  muted: "#6e6e6e",
  separator: "#ededed",
  border: "#e5e5e5",
  surface: "#f7f7f7",
  ring: "#e8e8e8",
  signal: "#2563eb"
}

export type AuthPalette = Readonly<typeof LIGHT>

const DARK: AuthPalette = {
  background: "#212121",
  foreground: "#ececec",
  muted: "#9b9b9b",
  separator: "rgba(255,255,255,0.08)",
  border: "rgba(255,255,255,0.10)",
  surface: "#2a2a2a",
  ring: "#303030",
  signal: "#4f8bff"
}

const authPalette = (isDark: boolean): AuthPalette => (isDark ? DARK : LIGHT)

export const useAuthPalette = (): AuthPalette =>
  authPalette(useAppearancePreferences().themeAppearance === "dark")

export const AUTH = {
  sidePadding: 28,
  maxWidth: 420,
  fieldHeight: 52,
  radius: 14,
  titleSize: 26,
  titleLine: 34,
  pageTitleSize: 28,
  pageTitleLine: 36
} as const

export type AuthButtonVariant = "primary" | "secondary"

const opacityOf = (disabled: boolean, pressed: boolean) => {
  if (disabled) return 0.55
  return pressed ? 0.8 : 1
}

export const authButtonStyle = (
  palette: AuthPalette,
  variant: AuthButtonVariant,
  {
    marginTop = 20,
    height = AUTH.fieldHeight,
    disabled = false,
    pressed = false
  }: {
    readonly marginTop?: number
    readonly height?: number | undefined
    readonly disabled?: boolean
    readonly pressed?: boolean
  } = {}
): ViewStyle => ({
  marginTop,
  height,
  borderRadius: AUTH.radius,
  borderCurve: "continuous",
  backgroundColor: variant === "primary" ? palette.foreground : palette.surface,
  flexDirection: "row",
  alignItems: "center",
  justifyContent: "center",
  gap: 8,
  opacity: opacityOf(disabled, pressed)
})

export const authButtonTextStyle = (palette: AuthPalette, variant: AuthButtonVariant): TextStyle => ({
  color: variant === "primary" ? palette.background : palette.foreground,
  fontSize: 16,
  fontWeight: "600"
})

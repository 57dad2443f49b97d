import { useAppearancePreferences } from "../appearance/appearance"
import { type Appearance, VESKORA_LA_SKY_STOPS, VESKORA_LA_TOKENS } from "./tokens"

/** In front of the sky, these colours need more contrast than those of the tokens, which were made for white. */
const OVER_THE_SKY = {
  light: {
    fgPrimary: "#0c0e12",
    fgSecondary: "#475261",
    fgMuted: "#5d6776",
    glassBg: "rgba(255,255,255,0.78)",
    glassBgStrong: "rgba(255,255,255,0.84)",
    glassBorder: "rgba(15,23,42,0.055)",
    trayBg: "rgba(218,230,246,0.58)",
    trayBorder: "rgba(255,255,255,0.86)",
    troughBg: "rgba(255,255,255,0.78)",
    troughBorder: "rgba(255,255,255,0.92)",
    tabActiveBg: "#111827",
    tabActiveFg: "#ffffff",
    tabInactiveFg: "#334155",
    iconBtnBg: "rgba(255,255,255,0.86)",
    iconBtnBorder: "rgba(255,255,255,0.95)",
    iconBtnFg: "#111827",
    composerBg: "rgba(255,255,255,0.86)",
    composerBorder: "rgba(255,255,255,0.94)",
    modalMask: "rgba(18,28,45,0.16)",
    modalBg: "#ffffff",
    modalInset: "#f3f6fb",
    modalBorder: "rgba(15,23,42,0.08)",
    modalCloseBg: "#f3f6fb",
    paperBg: "#ffffff",
    paperBorder: "rgba(15,23,42,0.07)",
    slateDot: "#94a3b8"
  },
  dark: {
    fgPrimary: "#f3f5f8",
    fgSecondary: "#adb7c5",
    fgMuted: "#8c98ab",
    trayBg: "rgba(255,255,255,0.07)",
    trayBorder: "rgba(255,255,255,0.12)",
    troughBg: "rgba(255,255,255,0.09)",
    troughBorder: "rgba(255,255,255,0.12)",
    tabActiveBg: "#f8fafc",
    tabActiveFg: "#0f172a",
    tabInactiveFg: "rgba(226,234,246,0.84)",
    iconBtnBg: "rgba(255,255,255,0.11)",
    iconBtnBorder: "rgba(255,255,255,0.14)",
    iconBtnFg: "#e2e8f0",
    composerBg: "rgba(36,43,58,0.92)",
    composerBorder: "rgba(255,255,255,0.14)",
    modalMask: "rgba(0,0,0,0.52)",
    modalBg: "#1d222e",
    modalInset: "rgba(255,255,255,0.05)",
    modalBorder: "rgba(255,255,255,0.10)",
    modalCloseBg: "rgba(255,255,255,0.09)",
    paperBg: "#222836",
    paperBorder: "rgba(147,197,253,0.12)",
    slateDot: "#64748b"
  }
} as const

export type StewardColor =
  | keyof (typeof VESKORA_LA_TOKENS)["light"]
  | keyof (typeof OVER_THE_SKY)["light"]
  | "cardBg"
  | "skyBottom"

export type StewardPalette = Readonly<Record<StewardColor, string>> & { readonly dark: boolean }

const paletteOf = (appearance: Appearance): StewardPalette => ({
  ...VESKORA_LA_TOKENS[appearance],
  ...OVER_THE_SKY[appearance],
  dark: appearance === "dark",
  skyBottom: VESKORA_LA_SKY_STOPS[appearance].at(-1)![1],
  cardBg: VESKORA_LA_TOKENS[appearance].cardBottom
})

const PALETTES = { light: paletteOf("light"), dark: paletteOf("dark") }

export const stewardPalette = (dark: boolean): StewardPalette => PALETTES[dark ? "dark" : "light"]

/**
 * The colours of the things that only the steward's screens have: sky, paper and signals. All else there uses the classes of the
 * kit.
 */
export const useStewardPalette = (): StewardPalette =>
  stewardPalette(useAppearancePreferences().themeAppearance === "dark")

import type { ThemeAppearance } from "../catalogue/theme"

/**
 * Signal colours that mean the same in every theme: a failure is rose, a warning amber, success emerald,
 * work in progress sky. The name tells the shade in light and in dark, or the alpha in both.
 */
export const ADAPTIVE_COLORS = {
  light: {
    "--color-adaptive-sky-600-400": "#0284c7",
    "--color-adaptive-emerald-600-400": "#059669",
    "--color-adaptive-emerald-700-400": "#047857",
    "--color-adaptive-rose-600-400": "#e11d48",
    "--color-adaptive-amber-700-300": "#b45309",
    "--color-adaptive-blue-600-400": "#2563eb",
    "--color-adaptive-rose-500-a12-a16": "rgba(244, 63, 94, 0.12)",
    "--color-adaptive-amber-500-a12-a16": "rgba(245, 158, 11, 0.12)",
    "--color-adaptive-emerald-500-a12-a16": "rgba(16, 185, 129, 0.12)",
    "--color-adaptive-blue-500-a20-blue-400-a15": "rgba(59, 130, 246, 0.2)"
  },
  dark: {
    "--color-adaptive-sky-600-400": "#38bdf8",
    "--color-adaptive-emerald-600-400": "#34d399",
    "--color-adaptive-emerald-700-400": "#34d399",
    "--color-adaptive-rose-600-400": "#fb7185",
    "--color-adaptive-amber-700-300": "#fcd34d",
    "--color-adaptive-blue-600-400": "#60a5fa",
    "--color-adaptive-rose-500-a12-a16": "rgba(244, 63, 94, 0.16)",
    "--color-adaptive-amber-500-a12-a16": "rgba(245, 158, 11, 0.16)",
    "--color-adaptive-emerald-500-a12-a16": "rgba(16, 185, 129, 0.16)",
    "--color-adaptive-blue-500-a20-blue-400-a15": "rgba(96, 165, 250, 0.15)"
  }
} as const satisfies Record<ThemeAppearance, Record<`--color-adaptive-${string}`, string>>

export type AdaptiveColors = Readonly<Record<keyof (typeof ADAPTIVE_COLORS)["light"], string>>

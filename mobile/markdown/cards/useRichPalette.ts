import { useAppearancePreferences, useUniwindTheme } from "../../theme/appearance/appearance"
import type { SvgPalette } from "../blocks/svg/svgPaint"

// Charts and drawings take colours, not classes. "amber" is the terracotta of the house, not the yellow of a warning.
const RICH_PALETTE_COLORS = {
  light: {
    blue: { line: "#2563eb", fill: "#eff6ff" },
    teal: { line: "#0d9488", fill: "#f0fdfa" },
    green: { line: "#059669", fill: "#ecfdf5" },
    amber: { line: "#c94a38", fill: "#fdf3f1" },
    red: { line: "#e11d48", fill: "#fff1f2" }
  },
  dark: {
    blue: { line: "#60a5fa", fill: "rgba(96, 165, 250, 0.16)" },
    teal: { line: "#2dd4bf", fill: "rgba(45, 212, 191, 0.16)" },
    green: { line: "#34d399", fill: "rgba(52, 211, 153, 0.16)" },
    amber: { line: "#f27d6b", fill: "rgba(242, 125, 107, 0.14)" },
    red: { line: "#fb7185", fill: "rgba(251, 113, 133, 0.16)" }
  }
} as const

/** The colours of charts and drawings in the theme at hand. */
export interface RichPalette {
  readonly muted: string
  readonly border: string
  readonly borderSubtle: string
  readonly card: string
  readonly series: ReadonlyArray<string>
  readonly svg: SvgPalette
}

export const useRichPalette = (): RichPalette => {
  const { themeAppearance } = useAppearancePreferences()
  const theme = useUniwindTheme()
  const colors = RICH_PALETTE_COLORS[themeAppearance]
  return {
    muted: theme["--color-foreground-muted"],
    border: theme["--color-border"],
    borderSubtle: theme["--color-border-subtle"],
    card: theme["--color-card"],
    series: [colors.blue.line, colors.green.line, colors.amber.line, colors.red.line],
    svg: {
      ground: theme["--color-card"],
      text: theme["--color-foreground"],
      textSecondary: theme["--color-foreground-secondary"],
      borderStrong: theme["--color-icon-subtle"],
      colors: {
        ...colors,
        gray: { line: theme["--color-foreground-secondary"], fill: theme["--color-subtle"] }
      }
    }
  }
}

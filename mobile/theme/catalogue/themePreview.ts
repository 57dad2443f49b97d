import { mixOklab, oklabToHex, parseHexAsOklab, parseOklch } from "../colours/oklab"
import type { ThemeAppearance } from "./theme"

/** The three colours from which a theme card draws its orb. */
export interface ThemePreviewColors {
  readonly canvas: string
  readonly accent: string
  readonly messageAction: string
}

export const STANDARD_THEME_PREVIEW_COLORS: Readonly<Record<ThemeAppearance, ThemePreviewColors>> = {
  light: { canvas: "#fcfcfc", accent: "#f4f4f5", messageAction: "#4f46e5" },
  dark: { canvas: "#0a0a0a", accent: "#1c1c1f", messageAction: "#8b9cff" }
}

/**
 * How an orb is painted: a circle in the base fill, over it a glow in the colour of message actions,
 * over that a glow in the accent colour. Centres are fractions of the orb's side from its top left
 * corner; offsets are fractions of the glow's radius, which reaches the farthest corner.
 */
interface ThemePreviewRenderSpec {
  readonly baseTarget: string
  /** How much of the canvas stays when it is mixed towards `baseTarget`. */
  readonly baseWeight: number
  readonly accent: {
    readonly center: readonly [number, number]
    readonly middleOffset: number
    readonly middleOpacity: number
    readonly endOffset: number
  }
  readonly action: {
    readonly center: readonly [number, number]
    readonly startOpacity: number
    readonly endOffset: number
  }
  readonly scale: number
  readonly blurAt56Px: number
}

export const THEME_PREVIEW_RENDER_SPECS: Readonly<Record<ThemeAppearance, ThemePreviewRenderSpec>> = {
  light: {
    baseTarget: "#ffffff",
    baseWeight: 0.8,
    accent: { center: [0.72, 0.22], middleOffset: 0.28, middleOpacity: 0.72, endOffset: 0.58 },
    action: { center: [0.18, 0.82], startOpacity: 0.45, endOffset: 0.55 },
    scale: 1.1,
    blurAt56Px: 3
  },
  dark: {
    baseTarget: "#09090b",
    baseWeight: 0.8,
    accent: { center: [0.28, 0.78], middleOffset: 0.28, middleOpacity: 0.62, endOffset: 0.58 },
    action: { center: [0.82, 0.18], startOpacity: 0.45, endOffset: 0.55 },
    scale: 1.1,
    blurAt56Px: 3
  }
}

/** The base fill of an orb. A canvas that is neither OKLCH nor six-digit hex is taken as it is. */
export const mixThemePreviewBase = (colors: ThemePreviewColors, appearance: ThemeAppearance): string => {
  const spec = THEME_PREVIEW_RENDER_SPECS[appearance]
  const canvas = parseOklch(colors.canvas) ?? parseHexAsOklab(colors.canvas)
  const target = parseHexAsOklab(spec.baseTarget)
  return canvas && target ? oklabToHex(mixOklab(canvas, target, spec.baseWeight)) : colors.canvas
}

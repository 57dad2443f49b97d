import { systemColors } from "../../platform/screen/systemColors"
import type { SystemColorPalette, SystemColorPalettes } from "./materialYou"

/** Whether the theme "Material You" can be offered. Stays the same while the app runs. */
export const isSystemColorsAvailable = systemColors.available()

export const readSystemColorPalettes = (): SystemColorPalettes | null =>
  systemColors.available()
    ? {
        light: systemColors.palette("light") as SystemColorPalette,
        dark: systemColors.palette("dark") as SystemColorPalette
      }
    : null

import type * as Native from "./materialYou"

/** No browser tells the system's colours. */
export const materialYouPaletteToMobileThemeVariables: typeof Native.materialYouPaletteToMobileThemeVariables =
  (_palette, _appearance, base) => base

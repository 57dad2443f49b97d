import type * as Native from "./materialYou"

/** Browsers do not tell the system's colours, so those of the theme stay. */
export const materialYouPaletteToMobileThemeVariables: typeof Native.materialYouPaletteToMobileThemeVariables =
  (_palette, _appearance, base) => base

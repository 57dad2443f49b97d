import { Uniwind } from "uniwind"
import type { MobileRuntimeThemeName } from "./colours/stylingThemes"
import type { TextScaleVariables } from "./fontScale"

export interface StylingRuntime {
  readonly updateTextSizes: (themeName: MobileRuntimeThemeName, variables: TextScaleVariables) => void
  /**
   * A browser draws windows over the page, such as menus and dialogs, outside the tree in which the theme
   * is set; they find it on the page itself. A phone has no such outside.
   */
  readonly showOnPage: (
    themeName: MobileRuntimeThemeName,
    colors: Readonly<Record<`--color-${string}`, string>>
  ) => void
}

export const stylingRuntime: StylingRuntime = {
  updateTextSizes: (themeName, variables) => Uniwind.updateCSSVariables(themeName, variables),
  showOnPage: () => {}
}

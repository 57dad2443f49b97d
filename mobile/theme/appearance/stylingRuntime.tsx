import { useLayoutEffect, type ReactNode } from "react"
import { ScopedTheme, Uniwind } from "uniwind"
import type { MobileRuntimeThemeName } from "../colours/stylingThemes"
import type { DrawnColors } from "./appearance"
import type { TextScaleVariables } from "./fontScale"

export const updateTextSizes = (themeName: MobileRuntimeThemeName, variables: TextScaleVariables): void =>
  Uniwind.updateCSSVariables(themeName, variables)

export interface ThemeScopeProps {
  readonly themeName: MobileRuntimeThemeName
  readonly colors: DrawnColors
  readonly children: ReactNode
}

/**
 * Draws everything inside in these colours. They are written into the named theme, not laid over it with
 * `ScopedVariables`: every view would then look its styles up under a key of five thousand letters, at some ten
 * times the cost.
 */
export function ThemeScope({ themeName, colors, children }: ThemeScopeProps) {
  useLayoutEffect(() => Uniwind.updateCSSVariables(themeName, colors), [themeName, colors])
  return <ScopedTheme theme={themeName}>{children}</ScopedTheme>
}

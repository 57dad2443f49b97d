import { useLayoutEffect } from "react"
import { ScopedTheme, ScopedVariables } from "uniwind"
import type * as Native from "./stylingRuntime"

const page = document.documentElement

/**
 * All themes share their sizes, so they stand on the page once. Setting them in each theme would make the browser
 * compute its styles some two thousand times, a fifth of a second for every change.
 */
export const updateTextSizes: typeof Native.updateTextSizes = (_, variables) => {
  for (const [name, size] of Object.entries(variables)) page.style.setProperty(name, `${size}px`)
}

/** Menus and dialogs are windows over the page, outside this tree; they find the theme on the page itself. */
export function ThemeScope({ themeName, colors, children }: Native.ThemeScopeProps) {
  useLayoutEffect(() => {
    page.classList.add(themeName)
    for (const [name, color] of Object.entries(colors)) page.style.setProperty(name, color)
    return () => page.classList.remove(themeName)
  }, [themeName, colors])
  return (
    <ScopedTheme theme={themeName}>
      <ScopedVariables variables={colors}>{children}</ScopedVariables>
    </ScopedTheme>
  )
}

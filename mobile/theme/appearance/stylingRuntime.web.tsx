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

/** How many scopes use each theme. At the start there are two for a moment: that of the first picture, and the app's own. */
const scopes = new Map<string, number>()

const countScope = (themeName: string, change: 1 | -1) => {
  const count = (scopes.get(themeName) ?? 0) + change
  scopes.set(themeName, count)
  page.classList.toggle(themeName, count > 0)
}

/** Menus and dialogs are windows over the page, outside this tree; they find the theme on the page itself. */
export function ThemeScope({ themeName, colors, children }: Native.ThemeScopeProps) {
  useLayoutEffect(() => {
    countScope(themeName, 1)
    for (const [name, color] of Object.entries(colors)) page.style.setProperty(name, color)
    return () => countScope(themeName, -1)
  }, [themeName, colors])
  return (
    <ScopedTheme theme={themeName}>
      <ScopedVariables variables={colors}>{children}</ScopedVariables>
    </ScopedTheme>
  )
}

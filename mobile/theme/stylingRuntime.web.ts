import type { StylingRuntime } from "./stylingRuntime"

const page = document.documentElement
let shownTheme: string | undefined

export const stylingRuntime: StylingRuntime = {
  // All themes share their sizes, so they stand on the page once. Setting them in each theme would make
  // the browser compute its styles some two thousand times, a fifth of a second for every change.
  updateTextSizes: (_, variables) => {
    for (const [name, size] of Object.entries(variables)) page.style.setProperty(name, `${size}px`)
  },
  showOnPage: (themeName, colors) => {
    if (shownTheme) page.classList.remove(shownTheme)
    page.classList.add(themeName)
    shownTheme = themeName
    for (const [name, color] of Object.entries(colors)) page.style.setProperty(name, color)
  }
}

import type { Appearance, AppearanceName } from "./appearance"

const dark = window.matchMedia("(prefers-color-scheme: dark)")
const current = (): AppearanceName => (dark.matches ? "dark" : "light")

export const appearance: Appearance = {
  current,
  subscribe: (listener) => {
    const onChange = () => listener(current())
    dark.addEventListener("change", onChange)
    return () => dark.removeEventListener("change", onChange)
  },
  // A page cannot change what the browser asks for; `apply` tells it what the page shows.
  override: () => {},
  apply: async (shown) => {
    document.documentElement.style.colorScheme = shown.appearance
    document.documentElement.style.backgroundColor = shown.background
    // The page comes with one colour for each appearance, for the time before the app runs.
    for (const meta of document.querySelectorAll<HTMLMetaElement>('meta[name="theme-color"]')) {
      meta.content = shown.background
    }
  }
}

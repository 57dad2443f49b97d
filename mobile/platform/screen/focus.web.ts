import type { EnterFocus } from "./focus"

export const enterFocus: EnterFocus = (opened) => {
  const before = document.activeElement
  // A view of the browser build is the element itself.
  const element = opened as unknown as HTMLElement
  element.querySelector<HTMLElement>("[tabindex='0'], input, textarea")?.focus()
  return () => {
    if (before instanceof HTMLElement && before.isConnected) before.focus()
  }
}

import type { OnBack } from "./backButton"

const handlers: Array<() => boolean> = []

const onKeyDown = (event: KeyboardEvent) => {
  // Escape also closes the list of characters while Chinese is typed.
  if (event.key !== "Escape" || event.defaultPrevented || event.isComposing) return
  if (handlers.toReversed().some((handler) => handler())) event.preventDefault()
}

export const onBack: OnBack = (handler) => {
  // A function of its own, so that one handler registered twice also ends twice.
  const entry = () => handler()
  if (handlers.push(entry) === 1) document.addEventListener("keydown", onKeyDown)
  return () => {
    const index = handlers.indexOf(entry)
    if (index < 0) return
    handlers.splice(index, 1)
    if (handlers.length === 0) document.removeEventListener("keydown", onKeyDown)
  }
}

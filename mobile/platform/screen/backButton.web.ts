import type * as Native from "./backButton"

const handlers: Array<() => boolean> = []

const onKeyDown = (event: KeyboardEvent) => {
  // Escape also closes the list of characters while Chinese is typed.
  if (event.key !== "Escape" || event.defaultPrevented || event.isComposing) return
  if (handlers.toReversed().some((handler) => handler())) event.preventDefault()
}

export const onBack: Native.OnBack = (handler) => {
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

export const leaveOnBack: typeof Native.leaveOnBack = (leave) => {
  const onEscape = (event: KeyboardEvent) => {
    // One that is made up only asks what lies over the screen.
    if (event.key !== "Escape" || event.defaultPrevented || event.isComposing || !event.isTrusted) return
    // Without the focus a dialog does not get the key, and the browser closes it all the same.
    if (document.querySelector("dialog:modal") !== null) return
    const field = document.activeElement
    // On a phone the way back puts away the keyboard first.
    if (field instanceof HTMLElement && (field.isContentEditable || field.matches("input, textarea")))
      field.blur()
    else leave()
  }
  // After everything on the page has had the key.
  window.addEventListener("keydown", onEscape)
  return () => window.removeEventListener("keydown", onEscape)
}

/** Whether something lay over the screen and has closed. Escape finds the topmost, be it a dialog or a menu. */
const closeTopmost = (): boolean => {
  const top = [...document.querySelectorAll("dialog:modal")].at(-1) ?? document.body
  const escape = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true })
  return !top.dispatchEvent(escape)
}

export const closeBeforeLeaving: typeof Native.closeBeforeLeaving = () => {
  // Older browsers have none, and leave at once.
  const browser = (window as Partial<Pick<Window, "navigation">>).navigation
  const onNavigate = (event: NavigateEvent) => {
    const isBack =
      event.navigationType === "traverse" &&
      event.destination.index < (browser?.currentEntry?.index ?? Number.NEGATIVE_INFINITY)
    if (isBack && event.cancelable && closeTopmost()) event.preventDefault()
  }
  browser?.addEventListener("navigate", onNavigate)
  return () => browser?.removeEventListener("navigate", onNavigate)
}

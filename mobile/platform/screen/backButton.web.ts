import type * as Native from "./backButton"
import { isOfInputMethod } from "./inputMethod.web"

const handlers: Array<() => boolean> = []
let leaveScreen: (() => void) | null = null

/** The entries of the browser's history. Older browsers do not give them. */
const { navigation: browser } = window as Partial<Pick<Window, "navigation">>

/** The entry so many steps back, if it belongs to this page: the browser then goes there without loading anything. */
const entryBefore = (steps = 1): NavigationHistoryEntry | undefined => {
  const entry = browser?.entries()[(browser.currentEntry?.index ?? 0) - steps]
  return entry?.sameDocument === true ? entry : undefined
}

/** How many ways through the history the app has asked for that the browser has not gone yet. */
let ownWays = 0
const go = window.history.go.bind(window.history)
window.history.go = (steps) => {
  ownWays += 1
  go(steps)
}
window.addEventListener("popstate", () => (ownWays = Math.max(0, ownWays - 1)), { capture: true })

const GUARD = "guard"

/**
 * The app can keep a browser from going back to another entry of this page, but not from going back to another page. So when
 * something opens over the first entry, another entry with the same address is put below it.
 */
export const guardFirstEntry = (): void => {
  if (browser === undefined || entryBefore() !== undefined) return
  browser.updateCurrentEntry({ state: GUARD })
  window.history.pushState(window.history.state, "")
}

window.addEventListener(
  "popstate",
  (event) => {
    if (browser?.currentEntry?.getState() !== GUARD) return
    // The user has gone back to that other entry, so nothing was open any more: go back once more, and leave the page. If no
    // page came before, this becomes the first entry again.
    event.stopImmediatePropagation()
    browser.updateCurrentEntry({ state: null })
    window.history.go(-1)
  },
  { capture: true }
)

/**
 * When the page is loaded again, what was open over a screen is gone. But its entry is still the current one, with the screen's
 * own address, and the way back would lead to the same screen. So the browser returns to the screen's entry first.
 */
const leaveGoneEntries = () => {
  let steps = 0
  const isOfSameScreen = (entry: NavigationHistoryEntry | undefined) =>
    entry !== undefined && entry.url === browser?.currentEntry?.url && entry.getState() !== GUARD
  while (isOfSameScreen(entryBefore(steps + 1))) steps += 1
  if (steps === 0) return
  // For the app, nothing has changed.
  const ignore = (event: Event) => event.stopImmediatePropagation()
  window.addEventListener("popstate", ignore, { capture: true, once: true })
  window.history.go(-steps)
}
leaveGoneEntries()

const isDialogOpen = () => document.querySelector("dialog:modal") !== null

const goBack = (event: KeyboardEvent) => {
  // Escape also closes the list of characters while Chinese is typed.
  if (event.defaultPrevented || isOfInputMethod(event)) return
  if (handlers.toReversed().some((handler) => handler())) return event.preventDefault()
  // The Escape that `closeTopmost` sends must not leave the screen. A dialog without the focus is closed by the browser
  // itself.
  if (leaveScreen === null || !event.isTrusted || isDialogOpen()) return
  const field = document.activeElement
  // The first Escape only leaves the field, just as going back on a phone first puts away the keyboard.
  if (field instanceof HTMLElement && (field.isContentEditable || field.matches("input, textarea")))
    field.blur()
  else leaveScreen()
}

const isInField = ({ target }: Event) => target instanceof Element && target.matches("input, textarea")

// Text fields stop their key events, so these are caught before they reach the field, and handled after it.
window.addEventListener(
  "keydown",
  (event) => {
    if (event.key === "Escape" && isInField(event) && !isDialogOpen()) setTimeout(goBack, 0, event)
  },
  { capture: true }
)
window.addEventListener("keydown", (event) => {
  if (event.key === "Escape" && !isInField(event)) goBack(event)
})

export const onBack: typeof Native.onBack = (handler) => {
  // A function of its own, so that one handler registered twice also ends twice.
  const entry = () => handler()
  handlers.push(entry)
  guardFirstEntry()
  return () => {
    const index = handlers.indexOf(entry)
    if (index >= 0) handlers.splice(index, 1)
  }
}

export const goBackInBrowser: typeof Native.goBackInBrowser = () => {
  const before = entryBefore()
  if (before === undefined || before.getState() === GUARD) return false
  window.history.go(-1)
  return true
}

export const leaveOnBack: typeof Native.leaveOnBack = (leave) => {
  leaveScreen = leave
  return () => {
    leaveScreen = null
  }
}

/** Closes the topmost dialog, menu or drawer with an Escape of its own. False if there was none. */
const closeTopmost = (): boolean => {
  const top = [...document.querySelectorAll("dialog:modal")].at(-1) ?? document.body
  const escape = new KeyboardEvent("keydown", { key: "Escape", bubbles: true, cancelable: true })
  return !top.dispatchEvent(escape)
}

export const closeBeforeLeaving: typeof Native.closeBeforeLeaving = () => {
  const onNavigate = (event: NavigateEvent) => {
    // When the app has gone back itself, the address only follows. Firefox says of no way that it is the user's.
    const isBack =
      (event.userInitiated || ownWays === 0) &&
      event.navigationType === "traverse" &&
      event.destination.index < (browser?.currentEntry?.index ?? Number.NEGATIVE_INFINITY)
    if (isBack && event.cancelable && closeTopmost()) event.preventDefault()
  }
  browser?.addEventListener("navigate", onNavigate)
  return () => browser?.removeEventListener("navigate", onNavigate)
}

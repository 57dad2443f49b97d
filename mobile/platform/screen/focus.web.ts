import type * as Native from "./focus"
import type { EnterFocus, FollowOpenedRow } from "./focus"

const TAKES_FOCUS = "[tabindex='0'], input, textarea"

const reachableIn = (element: HTMLElement) =>
  [...element.querySelectorAll<HTMLElement>(TAKES_FOCUS)].filter((each) => each.checkVisibility())

export const enterFocus: EnterFocus = (opened) => {
  const before = document.activeElement
  // A view of the browser build is the element itself.
  const element = opened as unknown as HTMLElement
  const reachable = () => reachableIn(element)
  /** Lets Tab lead from the last control to the first, and back: what lies behind is out of reach until this closes. */
  const stayInside = (event: KeyboardEvent) => {
    if (event.key !== "Tab") return
    const all = reachable()
    const [edge, opposite] = event.shiftKey ? [all[0], all.at(-1)] : [all.at(-1), all[0]]
    if (event.target !== edge) return
    event.preventDefault()
    opposite?.focus()
  }
  element.addEventListener("keydown", stayInside)
  let frame = 0
  // What slides in is hidden at first and cannot take the focus yet. `preventScroll` keeps the browser from scrolling
  // to where it starts.
  const enter = () => {
    reachable()[0]?.focus({ preventScroll: true })
    if (!element.contains(document.activeElement)) frame = requestAnimationFrame(enter)
  }
  enter()
  return () => {
    cancelAnimationFrame(frame)
    element.removeEventListener("keydown", stayInside)
    if (before instanceof HTMLElement && before.isConnected) before.focus()
  }
}

/** A device with a mouse has a keyboard as well. Any other has one if the last press came from a key. */
const MOUSE = window.matchMedia("(hover: hover) and (pointer: fine)")
let isPressedByKey = false
window.addEventListener("keydown", () => (isPressedByKey = true), { capture: true })
window.addEventListener("pointerdown", () => (isPressedByKey = false), { capture: true })

export const hasKeyboard: typeof Native.hasKeyboard = () => isPressedByKey || MOUSE.matches

/**
 * To be called when a dialog has opened. Safari draws a ring around the button to which it then gives the focus, even if the user
 * has pressed no key.
 */
export const hideRing = (): void => {
  const at = document.activeElement
  if (isPressedByKey || !(at instanceof HTMLButtonElement && at.matches(":focus-visible"))) return
  at.blur()
  at.focus({ preventScroll: true, focusVisible: false })
}

export const sendsByEnter: typeof Native.sendsByEnter = () => MOUSE.matches

export const isFocusLost: typeof Native.isFocusLost = () => {
  const at = document.activeElement
  // A control that was just disabled keeps the focus until the browser draws it.
  return hasKeyboard() && (at === null || at === document.body || at.matches(":disabled"))
}

const LONGEST_OPENING_MS = 2000

// Otherwise Tab would lead through all the rows below, perhaps hundreds, before it reaches the other pane.
export const followOpenedRow: FollowOpenedRow = (listView, besideView) => {
  const [list, beside] = [listView, besideView] as unknown as [HTMLElement, HTMLElement]
  let frame = 0
  const follow = ({ key, target: row }: KeyboardEvent) => {
    if (key !== "Enter" || !(row instanceof HTMLElement)) return
    const giveUpAt = performance.now() + LONGEST_OPENING_MS
    const go = () => {
      if (document.activeElement !== row || performance.now() > giveUpAt) return
      const first = row.ariaCurrent === "true" ? reachableIn(beside)[0] : undefined
      if (first === undefined) frame = requestAnimationFrame(go)
      else first.focus({ preventScroll: true })
    }
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(go)
  }
  list.addEventListener("keydown", follow)
  return () => {
    cancelAnimationFrame(frame)
    list.removeEventListener("keydown", follow)
  }
}

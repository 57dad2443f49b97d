import type { EnterFocus } from "./focus"

const TAKES_FOCUS = "[tabindex='0'], input, textarea"

export const enterFocus: EnterFocus = (opened) => {
  const before = document.activeElement
  // A view of the browser build is the element itself.
  const element = opened as unknown as HTMLElement
  const reachable = () =>
    [...element.querySelectorAll<HTMLElement>(TAKES_FOCUS)].filter((each) => each.checkVisibility())
  /** From the last control to the first, and back: what lies behind is out of reach until this closes. */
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
  // What slides in is hidden at first, and takes no focus then. The browser must not go after it to where it starts.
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

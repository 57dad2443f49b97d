import type { KeyboardEvent, MouseEvent as ReactMouseEvent } from "react"

/** What is one of several, by its role, and the role of what holds them all. Arrows lead from one to the next. */
const GROUP_OF: Readonly<Record<string, string>> = { menuitem: "menu", radio: "radiogroup", tab: "tablist" }

/** By themselves the components for browsers take the space key for buttons only. */
const TAKES_SPACE: ReadonlySet<string> = new Set([...Object.keys(GROUP_OF), "checkbox", "switch"])

const STEPS: Readonly<Record<string, number>> = { ArrowDown: 1, ArrowRight: 1, ArrowLeft: -1, ArrowUp: -1 }

const step = (from: HTMLElement, role: string, by: number): boolean => {
  const group = from.closest(`[role="${GROUP_OF[role]}"]`)
  const all = [
    ...(group?.querySelectorAll<HTMLElement>(`[role="${role}"]:not([aria-disabled="true"])`) ?? [])
  ]
  const next = all.at((all.indexOf(from) + by) % all.length)
  next?.focus()
  return next !== undefined
}

const DRAWN_ANEW_WITHIN_MS = 700

const nameOf = (control: Element) => control.ariaLabel ?? control.textContent

/** A press may draw the page anew, with the same control on it: a tab does. Then the focus goes along. */
const followPressed = (pressed: HTMLElement, role: string): void => {
  const giveUpAt = performance.now() + DRAWN_ANEW_WITHIN_MS
  const follow = () => {
    if (performance.now() > giveUpAt) return
    if (pressed.isConnected) return void requestAnimationFrame(follow)
    if (document.activeElement !== document.body) return
    const same = [...document.querySelectorAll<HTMLElement>(`[role="${role}"]`)].find(
      (each) => nameOf(each) === nameOf(pressed) && each.checkVisibility()
    )
    same?.focus({ preventScroll: true })
  }
  requestAnimationFrame(follow)
}

/** Keys do what whoever has no mouse expects of them. Arrows only lead to a choice: to choose is a press of its own. */
export const pressByKey = (event: KeyboardEvent): void => {
  const { altKey, ctrlKey, key, metaKey, target } = event
  if (altKey || ctrlKey || metaKey || !(target instanceof HTMLElement)) return
  const role = target.role ?? ""
  const by = STEPS[key]
  if (by !== undefined && GROUP_OF[role] !== undefined) {
    if (step(target, role, by)) event.preventDefault()
    return
  }
  if (key !== " " && key !== "Enter") return
  if (role !== "" && !event.repeat) followPressed(target, role)
  // What the browser itself draws has keys of its own.
  if (key === " " && TAKES_SPACE.has(role) && target instanceof HTMLDivElement) {
    event.preventDefault()
    if (!event.repeat) target.click()
  }
}

/** Longer than any control asks for. */
const LONG_PRESS_MS = 600

/**
 * The keyboard's menu key does what a finger does that stays on a control: the components for browsers know no other way
 * to press long by key. Where there is nothing to be had by it, nothing comes of it.
 */
export const pressLongByKey = ({ defaultPrevented, nativeEvent }: ReactMouseEvent): void => {
  const { target } = nativeEvent
  // Neither the other mouse button, nor a finger that stays, which is a long press already.
  const isByKey = nativeEvent.button !== 2 && (nativeEvent as PointerEvent).pointerType !== "touch"
  if (defaultPrevented || !isByKey || !(target instanceof HTMLElement) || target.role === null) return
  if (target.matches("input, textarea, [contenteditable]")) return
  nativeEvent.preventDefault()
  const { height, left, top, width } = target.getBoundingClientRect()
  const at = { bubbles: true, clientX: left + width / 2, clientY: top + height / 2 }
  // Not before this event is over, which would end the press.
  setTimeout(() => target.dispatchEvent(new MouseEvent("mousedown", { ...at, buttons: 1 })), 0)
  setTimeout(() => target.dispatchEvent(new MouseEvent("mouseup", at)), LONG_PRESS_MS)
}

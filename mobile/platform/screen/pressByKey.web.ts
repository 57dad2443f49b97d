import type { KeyboardEvent, MouseEvent as ReactMouseEvent } from "react"

/** Roles of controls that come in groups, each with the role of its group. Arrow keys lead from one control to the next. */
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

/**
 * A press on a tab may draw the page anew, with the same tabs on it. The new tab then gets the focus. A button never hands it on: when
 * a card is gone, the next one may have a button of the same name.
 */
const followTab = (pressed: HTMLElement): void => {
  const giveUpAt = performance.now() + DRAWN_ANEW_WITHIN_MS
  const follow = () => {
    if (performance.now() > giveUpAt) return
    if (pressed.isConnected) return void requestAnimationFrame(follow)
    if (document.activeElement !== document.body) return
    const same = [...document.querySelectorAll<HTMLElement>('[role="tab"]')].find(
      (each) => nameOf(each) === nameOf(pressed) && each.checkVisibility()
    )
    same?.focus({ preventScroll: true })
  }
  requestAnimationFrame(follow)
}

/** Makes controls work with the keyboard alone. Arrow keys only move the focus; Space or Enter then chooses. */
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
  if (role === "tab" && !event.repeat) followTab(target)
  // Controls that the browser draws itself have keys of their own.
  if (key === " " && TAKES_SPACE.has(role) && target instanceof HTMLDivElement) {
    event.preventDefault()
    if (!event.repeat) target.click()
  }
}

/** Every control takes a press of this length for a long one. */
const LONG_PRESS_MS = 600

/**
 * Turns the keyboard's menu key into a long press of the control that has the focus: the components for browsers have no key for
 * that. Controls without a long press ignore it.
 */
export const pressLongByKey = ({ defaultPrevented, nativeEvent }: ReactMouseEvent): void => {
  const { target } = nativeEvent
  // This event also comes from the right mouse button, and from a finger that stays, which is a long press already.
  const isByKey = nativeEvent.button !== 2 && (nativeEvent as PointerEvent).pointerType !== "touch"
  if (defaultPrevented || !isByKey || !(target instanceof HTMLElement) || target.role === null) return
  if (target.matches("input, textarea, [contenteditable]")) return
  nativeEvent.preventDefault()
  const { height, left, top, width } = target.getBoundingClientRect()
  const at = { bubbles: true, clientX: left + width / 2, clientY: top + height / 2 }
  // The press has to wait until this event is over, which would end it.
  setTimeout(() => target.dispatchEvent(new MouseEvent("mousedown", { ...at, buttons: 1 })), 0)
  setTimeout(() => target.dispatchEvent(new MouseEvent("mouseup", at)), LONG_PRESS_MS)
}

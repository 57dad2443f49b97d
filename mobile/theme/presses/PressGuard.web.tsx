import { useEffect } from "react"
import type * as Native from "./PressGuard"
import {
  forgetBefore,
  forgetTap,
  guardScreen,
  isMeant,
  isWayBack,
  liftFinger,
  noteTyping
} from "./pressGuard"

/** A press by a screen reader has neither pressure nor size. */
const isFinger = ({ height, pressure, width }: PointerEvent) => pressure > 0 || Math.max(height, width) > 1

const buttonAt = (target: EventTarget | null) => (target as Element).closest("button, a, [tabindex]")

/** In a browser, a finger that has moved by less than this still presses. */
const LEAST_SWIPE = 16

interface Press {
  readonly isTaken: boolean
  /** The button under the finger. */
  readonly touched: Element | null
  /** True once a list has scrolled under the finger. */
  hasScrolled: boolean
  hasClicked: boolean
}

/** How many presses are remembered. Nobody makes more while a busy phone does not answer. */
const MOST_PRESSES = 9

/** In a browser, all controls react to clicks. `detail` is 0 for a click by key or screen reader, which always counts. */
const watchPresses = (): (() => void) => {
  let press: Press = { isTaken: false, touched: null, hasScrolled: false, hasClicked: false }
  /** The latest presses by pointer id: a busy browser reports the next finger before it reports the click of the one before. */
  const presses = new Map<number, Press>()
  const watching = new AbortController()
  const on = <Name extends keyof DocumentEventMap>(
    name: Name,
    listener: (event: DocumentEventMap[Name]) => void
  ) => document.addEventListener(name, listener, { capture: true, passive: false, signal: watching.signal })
  on("pointerdown", (event) => {
    const { clientX: x, clientY: y, pointerId, target, timeStamp } = event
    // The last finger has stopped a rolling list, and pressed nothing.
    if (press.hasScrolled && !press.hasClicked) forgetTap()
    const isTaken = isFinger(event) && !isMeant({ x, y, target }, timeStamp)
    press = { isTaken, touched: buttonAt(target), hasScrolled: false, hasClicked: false }
    presses.set(pointerId, press)
    if (presses.size > MOST_PRESSES) presses.delete(presses.keys().next().value!)
  })
  // If a page's code arrives while the finger is down, another back button takes the place of the first.
  const stillLeadsBack = (button: Element | null): button is HTMLElement =>
    press.touched !== null && button !== null && isWayBack(press.touched) && isWayBack(button)
  on("click", (event) => {
    // Older browsers do not say which pointer a click belongs to.
    press = presses.get(event.pointerId) ?? press
    press.hasClicked = true
    // Something may come or go while the finger is down, and browsers then press what lies there in the end.
    const pressed = buttonAt(event.target)
    const isMissed = pressed !== press.touched && !stillLeadsBack(pressed)
    if (!(press.isTaken || isMissed) || event.detail === 0) return
    event.preventDefault()
    event.stopPropagation()
  })
  on("pointerup", ({ clientX: x, clientY: y, pointerType, target }) => {
    liftFinger({ x, y }, LEAST_SWIPE)
    // A browser reports no click of a mouse if the button that it came down on has gone meanwhile.
    if (press.isTaken || pointerType !== "mouse" || press.touched?.isConnected !== false) return
    const button = buttonAt(target)
    if (stillLeadsBack(button)) button.click()
  })
  on("scroll", ({ target }) => void (press.hasScrolled ||= (target as Node).contains(press.touched)))
  on("pointercancel", forgetBefore)
  on("input", noteTyping)
  document.addEventListener("wheel", forgetBefore, { passive: true, signal: watching.signal })
  const letGo = guardScreen(document.documentElement)
  return () => {
    watching.abort()
    letGo()
  }
}

export const PressGuard: typeof Native.PressGuard = ({ children }) => {
  useEffect(watchPresses, [])
  return children
}

import { useEffect } from "react"
import type * as Native from "./PressGuard"
import { forgetBefore, guardScreen, isMeant, liftFinger } from "./pressGuard"

/** A press by a screen reader has neither pressure nor size. */
const isFinger = ({ height, pressure, width }: PointerEvent) => pressure > 0 || Math.max(height, width) > 1

/** In a browser, all controls react to clicks. `detail` is 0 for a click by key or screen reader, which always counts. */
const watchPresses = (): (() => void) => {
  let isTaken = false
  let touched: Element | null = null
  const watching = new AbortController()
  const on = <Name extends keyof DocumentEventMap>(
    name: Name,
    listener: (event: DocumentEventMap[Name]) => void
  ) => document.addEventListener(name, listener, { capture: true, passive: false, signal: watching.signal })
  on("pointerdown", (event) => {
    const { clientX: x, clientY: y, target, timeStamp } = event
    isTaken = isFinger(event) && !isMeant({ x, y, target }, timeStamp)
    touched = (target as Element).closest("button, a, [role]")
  })
  on("click", (event) => {
    // A button may go while the finger is still on it, and browsers then press what lies below.
    const isLeftOver = touched !== null && !touched.isConnected
    if (!(isTaken || isLeftOver) || event.detail === 0) return
    event.preventDefault()
    event.stopPropagation()
  })
  on("pointerup", ({ clientX: x, clientY: y, timeStamp }) => liftFinger({ x, y }, timeStamp))
  on("pointercancel", forgetBefore)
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

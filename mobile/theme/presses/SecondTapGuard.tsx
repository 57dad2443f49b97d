import { useLayoutEffect } from "react"
import { catchTapOnWindow } from "./pressGuard"

/** Stands in each screen. The second of the two taps that have opened it presses nothing on it, because nobody has seen it yet. */
export function SecondTapGuard() {
  useLayoutEffect(catchTapOnWindow, [])
  return null
}

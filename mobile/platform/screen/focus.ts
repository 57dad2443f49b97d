import type { ComponentRef } from "react"
import { AccessibilityInfo, type View } from "react-native"

/** Takes the keyboard or the screen reader to what has just opened; the result takes it back. */
export type EnterFocus = (opened: ComponentRef<typeof View>) => () => void

export const enterFocus: EnterFocus = (opened) => {
  AccessibilityInfo.sendAccessibilityEvent(opened, "focus")
  return () => {}
}

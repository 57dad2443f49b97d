import type { ComponentRef } from "react"
import { AccessibilityInfo, type View } from "react-native"

/** Takes the keyboard or the screen reader to what has just opened; the result takes it back. */
export type EnterFocus = (opened: ComponentRef<typeof View>) => () => void

export const enterFocus: EnterFocus = (opened) => {
  AccessibilityInfo.sendAccessibilityEvent(opened, "focus")
  return () => {}
}

/**
 * Whether there is a real keyboard, so that a field may take the focus without opening one over the screen. Phones do not
 * tell.
 */
export const hasKeyboard: () => boolean = () => false

/**
 * Whether Enter sends a message, and only with Shift begins a line. So it is on computers; whoever writes on glass has a
 * button beside the thumb, and no other key for a new line.
 */
export const sendsByEnter: () => boolean = () => false

/** Whether what had the focus is gone or takes no more presses. Only for whoever has a real keyboard. */
export const isFocusLost: () => boolean = () => false

/** While both are there, the keyboard goes along from a row of the list to what the row has opened beside it. */
export type FollowOpenedRow = (
  list: ComponentRef<typeof View>,
  beside: ComponentRef<typeof View>
) => () => void

/** On a phone, screen readers reach the other pane by touch. */
export const followOpenedRow: FollowOpenedRow = () => () => {}

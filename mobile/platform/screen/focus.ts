import type { ComponentRef } from "react"
import { AccessibilityInfo, type View } from "react-native"

/** Moves the focus of keyboard or screen reader into a view that has just opened. The returned function moves it back. */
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
 * Whether Enter sends a message, and Shift+Enter begins a new line, as on computers. A touch keyboard has no other key for a new
 * line, and the button that sends is beside the thumb.
 */
export const sendsByEnter: () => boolean = () => false

/** Whether the control that had the focus is gone or disabled. Always false without a real keyboard. */
export const isFocusLost: () => boolean = () => false

/** When Enter opens a row of `list` in the pane beside it, moves the focus into that pane. The returned function ends this. */
export type FollowOpenedRow = (
  list: ComponentRef<typeof View>,
  beside: ComponentRef<typeof View>
) => () => void

/** Does nothing: on a phone, screen readers reach the other pane by touch. */
export const followOpenedRow: FollowOpenedRow = () => () => {}

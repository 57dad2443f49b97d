import { Keyboard as SystemKeyboard } from "react-native"

export interface Keyboard {
  /** How much of the window's foot the software keyboard covers now. */
  readonly height: () => number
  /** Calls the listener after every change; the result ends that. */
  readonly subscribe: (listener: () => void) => () => void
}

export const keyboard: Keyboard = {
  height: () => (SystemKeyboard.isVisible() ? (SystemKeyboard.metrics()?.height ?? 0) : 0),
  subscribe: (listener) => {
    const subscriptions = [
      SystemKeyboard.addListener("keyboardDidShow", listener),
      SystemKeyboard.addListener("keyboardDidHide", listener)
    ]
    return () => subscriptions.forEach((subscription) => subscription.remove())
  }
}

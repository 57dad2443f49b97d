import { makeListeners } from "@quarnix/shared/listeners"
import { Keyboard as SystemKeyboard } from "react-native"
import { KeyboardEvents } from "react-native-keyboard-controller"
import { appState } from "../device/appState"

export interface Keyboard {
  /** How much of the window's foot the software keyboard covers now. */
  readonly height: () => number
  /** Calls the listener after every change, until the returned function is called. */
  readonly subscribe: (listener: () => void) => () => void
}

const { subscribe, tell } = makeListeners()

/**
 * While another app was in front, Android may have closed the keyboard without a word. So it counts as closed until it
 * has reported again.
 */
let hasReported = true
const setReported = (reported: boolean) => {
  hasReported = reported
  tell()
}

SystemKeyboard.addListener("keyboardDidShow", () => setReported(true))
SystemKeyboard.addListener("keyboardDidHide", () => setReported(true))
// React Native sends no event if it believed that the keyboard was open all the time. This library does.
KeyboardEvents.addListener("keyboardDidShow", () => setReported(true))
appState.subscribe((state) => state === "active" && setReported(false))

export const keyboard: Keyboard = {
  height: () => (hasReported && SystemKeyboard.isVisible() ? (SystemKeyboard.metrics()?.height ?? 0) : 0),
  subscribe
}

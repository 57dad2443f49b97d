import { BackHandler } from "react-native"

/**
 * Android's way back, and Escape in the browser. The newest handler is asked first; one that returns true has
 * gone back itself, and no other is asked. The returned function removes the handler.
 */
export type OnBack = (handler: () => boolean) => () => void

export const onBack: OnBack = (handler) => {
  const subscription = BackHandler.addEventListener("hardwareBackPress", handler)
  return () => subscription.remove()
}

/**
 * From now on a browser's back button first closes an open dialog, menu or drawer, and leaves the page only when there is none.
 * The returned function ends this.
 */
export const closeBeforeLeaving: () => () => void = () => () => undefined

/**
 * After a reload, the app has forgotten which screens led to the open one, but the browser's history has not: this goes back
 * there. False if no screen of this app came before.
 */
export const goBackInBrowser: () => boolean = () => false

/** Calls `leave` when going back closes nothing else. Phones go back from screen to screen without it. */
export const leaveOnBack: (leave: () => void) => () => void = () => () => undefined

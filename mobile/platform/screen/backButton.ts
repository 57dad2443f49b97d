import { BackHandler } from "react-native"

/**
 * Android's way back, and Escape in the browser. The newest handler is asked first; one that returns true has
 * gone back itself, and no other is asked. The result ends it.
 */
export type OnBack = (handler: () => boolean) => () => void

export const onBack: OnBack = (handler) => {
  const subscription = BackHandler.addEventListener("hardwareBackPress", handler)
  return () => subscription.remove()
}

/** A browser's own way back leaves the page under an open drawer. Until the result is called, it closes that first. */
export const closeBeforeLeaving: () => () => void = () => () => undefined

/**
 * A page that was loaded again has forgotten which screens led to the open one, and its browser has not: this goes back
 * there. False where nothing of this app was open before.
 */
export const goBackInBrowser: () => boolean = () => false

/** Calls `leave` when going back closes nothing else. Phones go back from screen to screen without it. */
export const leaveOnBack: (leave: () => void) => () => void = () => () => undefined

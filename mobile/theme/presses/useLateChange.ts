import { useLayoutEffect } from "react"
import { awaitPicture } from "./pressGuard"

const awaitBoth = () => {
  awaitPicture()
  return awaitPicture
}

/**
 * To be used in a component that may come or go some time after the press that caused it, such as a page or a window. Pass
 * another `stage` whenever the component looks different.
 */
export const useLateChange = (stage?: unknown): void => useLayoutEffect(awaitBoth, [stage])

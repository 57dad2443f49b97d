import { useLayoutEffect } from "react"
import { awaitPicture } from "./pressGuard"

const awaitBoth = () => {
  awaitPicture()
  return awaitPicture
}

/**
 * To be used in what may come or go some time after the press that caused it, such as a page or a window. `stage` is another one
 * whenever it looks different.
 */
export const useLateChange = (stage?: unknown): void => useLayoutEffect(awaitBoth, [stage])

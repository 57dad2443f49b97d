import type { Keyboard } from "./keyboard"

export type { Keyboard } from "./keyboard"

let height = 0

/**
 * Only when the browser says that something has changed: asked while a screen opens, it would lay out at once all that
 * was drawn so far.
 */
const measure = () => {
  // Where a touch keyboard shrinks the page itself, nothing is covered and both heights agree. A page that was zoomed
  // into shows less of itself, without a keyboard.
  if (visualViewport !== null)
    height = Math.max(0, Math.round(window.innerHeight - visualViewport.height * visualViewport.scale))
}

measure()
visualViewport?.addEventListener("resize", measure)

export const keyboard: Keyboard = {
  height: () => height,
  subscribe: (listener) => {
    visualViewport?.addEventListener("resize", listener)
    return () => visualViewport?.removeEventListener("resize", listener)
  }
}

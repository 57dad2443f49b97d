import type { Keyboard } from "./keyboard"

export type { Keyboard } from "./keyboard"

let height = 0

/**
 * Only called when the browser reports a change: measuring while a screen opens would force it to lay out the whole page at
 * once.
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

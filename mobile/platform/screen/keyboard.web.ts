import type { Keyboard } from "./keyboard"

export type { Keyboard } from "./keyboard"

export const keyboard: Keyboard = {
  // Where a touch keyboard shrinks the page itself, nothing is covered and both heights agree. A page that was zoomed
  // into shows less of itself, without a keyboard.
  height: () =>
    visualViewport === null
      ? 0
      : Math.max(0, Math.round(window.innerHeight - visualViewport.height * visualViewport.scale)),
  subscribe: (listener) => {
    visualViewport?.addEventListener("resize", listener)
    return () => visualViewport?.removeEventListener("resize", listener)
  }
}

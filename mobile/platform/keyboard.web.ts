import type { Keyboard } from "./keyboard"

export type { Keyboard } from "./keyboard"

export const keyboard: Keyboard = {
  // Where a touch keyboard shrinks the page itself, nothing is covered and both heights agree.
  height: () => Math.max(0, Math.round(window.innerHeight - (visualViewport?.height ?? window.innerHeight))),
  subscribe: (listener) => {
    visualViewport?.addEventListener("resize", listener)
    return () => visualViewport?.removeEventListener("resize", listener)
  }
}

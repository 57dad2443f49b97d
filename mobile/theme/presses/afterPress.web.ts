import type * as Native from "./afterPress"

/** Longer than the time between two events of one press. */
const NO_CLICK_MS = 50

let isDown = false
const watch = (name: "pointerdown" | "pointerup" | "pointercancel", next: boolean) =>
  document.addEventListener(name, () => void (isDown = next), { capture: true, passive: true })
watch("pointerdown", true)
watch("pointerup", false)
watch("pointercancel", false)

/** In a browser, a press first takes the focus and then becomes a click. A button that moves in between is not clicked. */
export const afterPress: typeof Native.afterPress = (act) => {
  const waiting = new AbortController()
  const finish = () => {
    if (waiting.signal.aborted) return
    waiting.abort()
    act()
  }
  const soon = () => void setTimeout(finish, NO_CLICK_MS)
  const { signal } = waiting
  document.addEventListener("click", () => void setTimeout(finish), { capture: true, signal })
  if (isDown) {
    for (const end of ["pointerup", "pointercancel"] as const)
      document.addEventListener(end, soon, { signal })
  } else soon()
}

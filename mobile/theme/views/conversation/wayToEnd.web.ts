/** Scrolling towards the end that stops this close to it goes on to the end. */
const NEAR_END = 100
const GLIDE_MS = 250

const KEYS_TO_END = ["End", "PageDown", "ArrowDown", " "]

export interface WayToEnd {
  readonly glide: () => void
  readonly close: () => void
}

/** Browsers scroll to where the end was when they set out. This one arrives also while a reply grows there. */
export const wayToEnd = (scroller: HTMLElement): WayToEnd => {
  let frame = 0
  let headsForEnd = false
  let touchedAt = 0
  let height = 0

  const glide = () => {
    const from = scroller.scrollTop
    const startedAt = performance.now()
    const step = () => {
      const left = Math.max(0, 1 - (performance.now() - startedAt) / GLIDE_MS)
      // This has to end exactly at 0: half a pixel off, the browser would hold the rows in place and not the end.
      scroller.scrollTop = from * left ** 3
      frame = left > 0 ? requestAnimationFrame(step) : 0
    }
    cancelAnimationFrame(frame)
    step()
  }
  const isMoved = (toEnd: boolean) => {
    headsForEnd = toEnd
    if (toEnd) return
    cancelAnimationFrame(frame)
    frame = 0
  }

  const listening = new AbortController()
  const on = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    listener: (event: HTMLElementEventMap[Name]) => void
  ) => scroller.addEventListener(name, listener, { passive: true, signal: listening.signal })
  on("wheel", ({ deltaY }) => isMoved(deltaY > 0))
  on("keydown", ({ key }) => isMoved(KEYS_TO_END.includes(key)))
  on("touchstart", ({ touches }) => void (touchedAt = touches[0]!.clientY))
  on("touchmove", ({ touches }) => {
    const { clientY } = touches[0]!
    isMoved(clientY < touchedAt)
    touchedAt = clientY
  })
  on("scroll", () => {
    const { scrollHeight, scrollTop } = scroller
    // The end may have moved away since the last scroll event.
    const near = NEAR_END + scrollHeight - height
    height = scrollHeight
    if (headsForEnd && frame === 0 && scrollTop !== 0 && -scrollTop < near) glide()
  })
  // Later scrolling, for example because the window is turned, is not on its way to the end.
  on("scrollend", () => void (headsForEnd = false))
  return {
    glide,
    close: () => {
      cancelAnimationFrame(frame)
      listening.abort()
    }
  }
}

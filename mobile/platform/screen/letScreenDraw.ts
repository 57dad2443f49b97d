/** How long work may keep the thread busy without being noticed while typing or scrolling. */
const BUSY_MS = 8

let freeAt = 0

/** To be awaited between the steps of long work, so that the screen can be drawn and touched meanwhile. */
export const letScreenDraw = async (): Promise<void> => {
  if (performance.now() < freeAt) return
  await new Promise((resolve) => setTimeout(resolve))
  freeAt = performance.now() + BUSY_MS
}

/** Longer at a time, and whoever types or scrolls would notice. */
const BUSY_MS = 8

let freeAt = 0

/** Between the steps of long work: whoever looks at the screen comes first. */
export const letScreenDraw = async (): Promise<void> => {
  if (performance.now() < freeAt) return
  await new Promise((resolve) => setTimeout(resolve))
  freeAt = performance.now() + BUSY_MS
}

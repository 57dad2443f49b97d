/**
 * Calls `run` once the latest changes can be seen on the screen, which is in the second frame from now. The returned function
 * cancels it.
 */
export const onceShown = (run: () => void): (() => void) => {
  const frames = [requestAnimationFrame(() => frames.push(requestAnimationFrame(run)))]
  return () => frames.forEach(cancelAnimationFrame)
}

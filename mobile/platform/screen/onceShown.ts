/**
 * Runs this once the system shows what was drawn last, which takes it until the second frame from now. The result
 * prevents it.
 */
export const onceShown = (run: () => void): (() => void) => {
  const frames = [requestAnimationFrame(() => frames.push(requestAnimationFrame(run)))]
  return () => frames.forEach(cancelAnimationFrame)
}

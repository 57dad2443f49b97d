/** By how much to scroll down so that an input lies between two lines of the window; negative is up. */
export const computeVisibleInputScrollDelta = ({
  inputTop,
  inputHeight,
  topBoundary,
  bottomBoundary
}: {
  readonly inputTop: number
  readonly inputHeight: number
  readonly topBoundary: number
  readonly bottomBoundary: number
}): number => {
  if (bottomBoundary <= topBoundary) return 0
  const below = inputTop + Math.max(inputHeight, 0) - bottomBoundary
  // The top of an input that is higher than the band must stay in sight.
  if (below > 0) return Math.min(below, Math.max(0, inputTop - topBoundary))
  return Math.min(0, inputTop - topBoundary)
}

const unfinished = new Map<object, string>()

/**
 * Keeps the app from starting anew by itself, for as long as that would lose something which cannot be saved. `what` is
 * how the lawyer calls it. The result ends that.
 */
export const holdRestart = (what: string): (() => void) => {
  const own = {}
  unfinished.set(own, what)
  return () => void unfinished.delete(own)
}

/** Each once. */
export const unfinishedWork = (): ReadonlyArray<string> => [...new Set(unfinished.values())]

const unfinished = new Map<object, string>()

/**
 * Keeps the app from starting anew by itself, because that would lose work which cannot be saved. `what` names the work to the
 * lawyer, such as "正在听写的话". Call the returned function once the work is done.
 */
export const holdRestart = (what: string): (() => void) => {
  const own = {}
  unfinished.set(own, what)
  return () => void unfinished.delete(own)
}

/** The names of all work that keeps the app from starting anew, each once. */
export const unfinishedWork = (): ReadonlyArray<string> => [...new Set(unfinished.values())]

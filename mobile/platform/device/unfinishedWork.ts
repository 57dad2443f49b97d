interface Hold {
  readonly what: string
  readonly endsAt: number
}

const holds = new Map<object, Hold>()

/**
 * Keeps the app from starting anew by itself, because that would lose work which cannot be saved. `what` names the work to the
 * lawyer, such as "正在听写的话". Call the returned function once the work is done. Work that she may leave lying, such as a form,
 * needs a `longestMs`: it would otherwise keep every new version away.
 */
export const holdRestart = (what: string, longestMs = Infinity): (() => void) => {
  const own = {}
  holds.set(own, { what, endsAt: Date.now() + longestMs })
  return () => void holds.delete(own)
}

/** Whether any of this work is more than something that the lawyer may have left lying. */
export const isAtWork = (): boolean => [...holds.values()].some(({ endsAt }) => endsAt === Infinity)

/** The names of all work that keeps the app from starting anew, each once. */
export const unfinishedWork = (): ReadonlyArray<string> => {
  const now = Date.now()
  return [...new Set([...holds.values()].flatMap(({ endsAt, what }) => (now < endsAt ? what : [])))]
}

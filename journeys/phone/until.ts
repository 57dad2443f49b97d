/** How long to wait at most: on a busy machine, the app may take its time. */
export const PATIENCE_MS = 30_000

/** Looks until there is something. Rejects with what `why` then says. */
export const until = async <A>(
  look: () => A | undefined,
  why: () => string,
  patience = PATIENCE_MS
): Promise<A> => {
  const givingUpAt = Date.now() + patience
  while (true) {
    const result = look()
    if (result !== undefined) return result
    if (Date.now() > givingUpAt) throw new Error(why())
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
}

/** Calls `look` until its result has stayed the same for a moment, or for five seconds at most. */
export const untilAtRest = async (look: () => unknown) => {
  let [before, restingFor]: [unknown, number] = [undefined, 0]
  for (let waited = 0; restingFor < 400 && waited < 5000; waited += 100) {
    const now = look()
    restingFor = now === before ? restingFor + 100 : 0
    before = now
    await new Promise((resolve) => setTimeout(resolve, 100))
  }
}

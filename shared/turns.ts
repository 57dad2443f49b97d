/**
 * Runs tasks one after another, in the order in which they were handed in. A task that fails does not
 * hold up the next one. A task must not wait for another task of the same turns: neither would end.
 */
export const makeTurns = () => {
  let last: Promise<unknown> = Promise.resolve()
  return <A>(task: () => Promise<A>): Promise<A> => {
    const result = last.then(task)
    last = result.catch(() => undefined)
    return result
  }
}

import { makeTurns } from "./turns.ts"

/**
 * For work that goes through all there is to do: one pass at a time. However many ask during one, a single pass follows
 * it, and sees what they ask for. Each is answered by the first pass that began after the asking.
 */
export const makePasses = <A>(pass: () => Promise<A>): (() => Promise<A>) => {
  const inTurn = makeTurns()
  let next: Promise<A> | undefined
  return () =>
    (next ??= inTurn(() => {
      next = undefined
      return pass()
    }))
}

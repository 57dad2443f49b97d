import { makeTurns } from "./turns.ts"

/**
 * For a `pass` that does everything that is due, such as sending all waiting messages. Only one runs at a time. Calls made
 * while it runs share the next pass, because the present one may have missed what they are about.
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

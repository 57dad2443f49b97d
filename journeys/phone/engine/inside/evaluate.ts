import { dateBy } from "../../../../scripts/clock/dateBy.ts"

/** The app, which stands before this script as the body of a function. */
declare const APP: () => void

/** Runs the app. This is the phones' own engine, so nothing is taken away from it. */
export const evaluate = (_bundle: string, surroundings: object, now: () => number) => {
  Object.defineProperties(globalThis, {
    ...Object.getOwnPropertyDescriptors(surroundings),
    ...Object.getOwnPropertyDescriptors({ Date: dateBy(Date, now), global: globalThis })
  })
  APP()
  return globalThis
}

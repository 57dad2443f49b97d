import { dateBy } from "../dateBy.ts"

/** The app, which stands before this script as the body of a function. */
declare const APP: () => void

/** This engine is the phone's own: it needs nothing but what the system adds. */
export const evaluate = (_bundle: string, surroundings: object, now: () => number) => {
  Object.defineProperties(globalThis, {
    ...Object.getOwnPropertyDescriptors(surroundings),
    ...Object.getOwnPropertyDescriptors({ Date: dateBy(Date, now), global: globalThis })
  })
  APP()
  return globalThis
}

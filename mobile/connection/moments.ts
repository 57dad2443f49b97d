let moments = 0

/** Tells what this phone did first. A clock cannot: it is set right now and then, and two have never agreed. */
export const nextMoment = (): number => ++moments

/** So far the clocks of a phone and a computer may differ, where nothing else tells what came first. */
export const CLOCKS_DIFFER_MS = 5000

let moments = 0

/** Tells what this phone did first. A clock cannot: it is set right now and then, and two have never agreed. */
export const nextMoment = (): number => ++moments

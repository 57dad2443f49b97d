let moments = 0

/** A number that grows with every call, to tell which of two things happened first. The clock may be set back in between. */
export const nextMoment = (): number => ++moments

/** How far the clocks of a phone and a computer may be apart, where only they tell which of two things happened first. */
export const CLOCKS_DIFFER_MS = 5000

/**
 * After this time a phone has usually ended the app itself, and nobody expects to find it as it was. A user who is back sooner,
 * from a call or another app, goes on where she was.
 */
export const LONG_ABSENCE_MS = 30 * 60_000

/** If it takes longer until the app can restart, the user who has just come back is at work again. */
export const AT_ONCE_MS = 500

/** Below this it is silence for the eye, and speech close by is loud. In decibels under the loudest there is. */
const [QUIET, LOUD] = [-50, -5]

/** From 0 to 1. */
export const soundLevel = (decibels: number | undefined): number =>
  decibels === undefined || !Number.isFinite(decibels)
    ? 0
    : Math.min(1, Math.max(0, (decibels - QUIET) / (LOUD - QUIET)))

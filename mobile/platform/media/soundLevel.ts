/** In decibels, where 0 is the loudest possible sound. QUIET and below is shown as silence, LOUD (speech close by) as full. */
const [QUIET, LOUD] = [-50, -5]

/** How loud the sound is to be shown, from 0 to 1. */
export const soundLevel = (decibels: number | undefined): number =>
  decibels === undefined || !Number.isFinite(decibels)
    ? 0
    : Math.min(1, Math.max(0, (decibels - QUIET) / (LOUD - QUIET)))

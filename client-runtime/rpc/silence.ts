/** Beats without a frame after which a connection counts as lost. Each beat asks for one. */
const BEATS = 3

/** The same for a silence that began with the connection, some two minutes. */
const FIRST_BEATS = 24

/**
 * Tells at every beat whether a connection is lost. On a bad network a long message takes its time, and the answers to
 * all pings wait behind it: whoever gave up on that silence would ask for the same list again and again, and never have
 * it. So a connection that has just been made is trusted for longer, and one that was silent before may be so again.
 *
 * Beats are counted, not minutes: none comes while the phone sleeps.
 */
export const silenceWatch = () => {
  let beats = 0
  let silent = 0
  let longest = 0
  let hasHeard = false
  return {
    hear: () => void (hasHeard = true),
    isLostAtBeat: (): boolean => {
      beats++
      if (hasHeard) {
        longest = Math.max(longest, silent)
        silent = 0
        hasHeard = false
        return false
      }
      silent++
      const isFirst = beats - silent < BEATS
      return silent > (isFirst ? FIRST_BEATS : Math.max(BEATS, 2 * longest))
    }
  }
}

/** Beats without a frame after which a connection counts as lost. Each beat asks for one. */
const BEATS = 3

/** The same for a connection that was never quick yet, some two minutes. */
const FIRST_BEATS = 24

/**
 * Tells at every beat whether a connection is lost. On a bad network a long message takes its time, and the answers to
 * all pings wait behind it: whoever gave up on that silence would ask for the same list again and again, and never have
 * it. So a new connection is trusted until it has answered some beats in a row, and one that was silent for long before
 * may be so again.
 *
 * Beats are counted, not minutes: none comes while the phone sleeps.
 */
export const silenceWatch = () => {
  let hasHeard = false
  let heard = 0
  let silent = 0
  let longest = 0
  let isProven = false
  return {
    hear: () => void (hasHeard = true),
    isLostAtBeat: (): boolean => {
      if (hasHeard) {
        hasHeard = false
        longest = Math.max(longest, silent)
        silent = 0
        isProven ||= ++heard >= BEATS
        return false
      }
      heard = 0
      return ++silent > (isProven ? Math.max(BEATS, 2 * longest) : FIRST_BEATS)
    }
  }
}

/** How many beats in a row may pass without a frame. At the next one the connection is lost. A ping is sent at each beat. */
const BEATS = 3

/**
 * How many beats may pass without a frame while an answer may be on its way. With a beat every five seconds, that is a minute and
 * a half.
 */
const ANSWER_BEATS = 18

/** How much the phone can send from one beat to the next on a bad network: 20 KB a second. */
const BYTES_A_BEAT = 100_000

/**
 * Tells at every beat whether a connection is lost. On a bad network a long list, or a piece of a file, takes its time,
 * and the answers to all pings wait behind it. If the connection were given up then, the app would ask for the same
 * again on the next one, and never get it.
 *
 * Beats are counted, not minutes: none comes while the phone sleeps.
 */
export const silenceWatch = () => {
  /**
   * The calls without an answer. `heard`: the number of beats in a row at which other frames came. `sending`: the number of
   * beats that it may take to send the call itself, such as a photograph or a recording.
   */
  const awaited = new Map<unknown, { heard: number; readonly sending: number }>()
  let hasHeard = false
  let silent = 0
  let limit = BEATS
  return {
    ask: (call: unknown, bytes = 0) =>
      void awaited.set(call, { heard: 0, sending: Math.floor(bytes / BYTES_A_BEAT) }),
    /** The first piece of an answer is enough: a subscription then has its data, and may have no news for days. */
    answer: (call: unknown) => void awaited.delete(call),
    /** To be called for any frame, whatever is in it. */
    hear: () => void (hasHeard = true),
    isLostAtBeat: (): boolean => {
      if (hasHeard) {
        hasHeard = false
        silent = 0
        for (const [call, state] of awaited) {
          state.heard++
          // Pings are answered, so nothing is on its way: a subscription may have no news for days.
          if (state.heard === BEATS + state.sending) awaited.delete(call)
        }
        return false
      }
      for (const state of awaited.values()) state.heard = 0
      // Only a call from before the silence can be the reason for it.
      if (silent === 0) {
        limit = Math.max(BEATS, ...[...awaited.values()].map(({ sending }) => ANSWER_BEATS + sending))
      }
      return ++silent > limit
    }
  }
}

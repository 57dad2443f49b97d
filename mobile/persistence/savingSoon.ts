import { makeTurns } from "@quarnix/shared/turns"

/** A pause in the typing. */
const QUIET_MS = 200
/** The longest that a change waits while the user types without a pause. */
const LONGEST_WAIT_MS = 1000
/** By then a full disk may have room again. */
const AGAIN_MS = 5000

/**
 * For what changes with every letter. What comes after a pause, as a choice does, is saved at once; what follows it in the
 * next pause, and once a second for whoever makes none. `save` writes everything as it is by then. What cannot be saved is
 * tried again until it can.
 */
export const savingSoon = (save: () => Promise<void>, onFailure: (error: unknown) => void) => {
  const inTurn = makeTurns()
  let timer: ReturnType<typeof setTimeout> | undefined
  let dueAt = 0
  let savedAt = -Infinity
  /** Has not begun yet, and will write whatever there is by then. */
  let next: Promise<void> | undefined
  /** When the oldest change was made that is not being saved yet. */
  let waitingSince: number | undefined
  let hasFailed = false

  const after = (delay: number) => {
    clearTimeout(timer)
    dueAt = Date.now() + delay
    timer = setTimeout(() => void now().catch(onFailure), delay)
  }

  /** Resolves once every change made before is on the disk. */
  const now = (): Promise<void> => {
    clearTimeout(timer)
    timer = undefined
    waitingSince = undefined
    next ??= inTurn(async () => {
      next = undefined
      savedAt = Date.now()
      try {
        await save()
        hasFailed = false
      } catch (error) {
        hasFailed = true
        if (timer === undefined) after(AGAIN_MS)
        throw error
      }
    })
    return next
  }

  const isBehind = () => timer !== undefined || hasFailed

  /** The same, but writes nothing that is there already. */
  const flush = async (): Promise<void> => {
    while (isBehind()) await now()
    // A timer that has fired has handed in its turn already.
    await inTurn(async () => undefined)
    if (isBehind()) await flush()
  }

  return {
    now,
    flush,
    /** To be called after each change. */
    soon: (): void => {
      const changedAt = Date.now()
      waitingSince ??= changedAt
      if (timer === undefined) return after(changedAt - savedAt < QUIET_MS ? QUIET_MS : 0)
      // A busy engine is late. Were it put off again by each letter, it would come only once nobody types.
      if (dueAt > changedAt) after(Math.min(QUIET_MS, waitingSince + LONGEST_WAIT_MS - changedAt))
    }
  }
}

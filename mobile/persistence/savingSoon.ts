import { makeTurns } from "@quarnix/shared/turns"

/** How long nothing is typed before the changes are saved. */
const QUIET_MS = 200
/** The longest that a change waits while the user types without a pause. */
const LONGEST_WAIT_MS = 1000
/** How long to wait after a failure. By then, a full disk may have room again. */
const AGAIN_MS = 5000

/**
 * Saves what changes with every letter, without writing every letter. The first change after a pause is saved at once, the
 * following ones in the next pause, or after a second if there is none. `save` writes everything as it is by then, and is
 * tried again until it succeeds. `tellUser` is called after each failure until it answers that the user has been told, and
 * then no more until a save has succeeded.
 */
export const savingSoon = (save: () => Promise<void>, tellUser: (error: unknown) => boolean) => {
  const inTurn = makeTurns()
  let timer: ReturnType<typeof setTimeout> | undefined
  let dueAt = 0
  let savedAt = -Infinity
  /** A save that has not begun yet. It will write all changes that are made until then. */
  let next: Promise<void> | undefined
  /** When the oldest change was made that is not being saved yet. */
  let waitingSince: number | undefined
  let hasFailed = false
  let isTold = false

  const tell = (error: unknown) => {
    isTold ||= tellUser(error)
  }

  const after = (delay: number) => {
    clearTimeout(timer)
    dueAt = Date.now() + delay
    timer = setTimeout(() => void now().catch(tell), delay)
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
        isTold = false
      } catch (error) {
        hasFailed = true
        if (timer === undefined) after(AGAIN_MS)
        throw error
      }
    })
    return next
  }

  const isBehind = () => timer !== undefined || hasFailed

  /** Like `now`, but writes nothing if everything is on the disk already. */
  const flush = async (): Promise<void> => {
    while (isBehind()) await now()
    // If the timer has just fired, its save is already queued: wait for it.
    await inTurn(async () => undefined)
    if (isBehind()) await flush()
  }

  return {
    now,
    flush,
    /** Saves the changes soon. To be called after each change. */
    soon: (): void => {
      const changedAt = Date.now()
      waitingSince ??= changedAt
      if (timer === undefined) return after(changedAt - savedAt < QUIET_MS ? QUIET_MS : 0)
      // On a busy phone, the timer is late already. If each letter put it off again, it would fire only once nobody types.
      if (dueAt > changedAt) after(Math.min(QUIET_MS, waitingSince + LONGEST_WAIT_MS - changedAt))
    }
  }
}

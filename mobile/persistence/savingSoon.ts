import { makeTurns } from "@quarnix/shared/turns"

/** A pause in the typing. */
const QUIET_MS = 200
/** The longest that a change waits while the user types without a pause. */
const LONGEST_WAIT_MS = 1000
/** By then a full disk may have room again. */
const AGAIN_MS = 5000

/**
 * For what changes with every letter: it is saved in the next pause, and once a second for whoever makes none. `save`
 * writes everything as it is by then. What cannot be saved is tried again until it can.
 */
export const savingSoon = (save: () => Promise<void>, onFailure: (error: unknown) => void) => {
  const inTurn = makeTurns()
  let timer: ReturnType<typeof setTimeout> | undefined
  /** When the oldest change was made that is not being saved yet. */
  let waitingSince: number | undefined
  let hasFailed = false

  const after = (delay: number) => {
    clearTimeout(timer)
    timer = setTimeout(() => void now().catch(onFailure), delay)
  }

  /** Resolves once every change made before is on the disk. */
  const now = (): Promise<void> => {
    clearTimeout(timer)
    timer = undefined
    waitingSince = undefined
    return inTurn(async () => {
      try {
        await save()
        hasFailed = false
      } catch (error) {
        hasFailed = true
        if (timer === undefined) after(AGAIN_MS)
        throw error
      }
    })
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
      after(Math.max(0, Math.min(QUIET_MS, waitingSince + LONGEST_WAIT_MS - changedAt)))
    }
  }
}

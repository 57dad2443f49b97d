import { ConnectionTransientError } from "@quarnix/client-runtime/connection/errors"
import { isLostConnection } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { doublingDelay } from "@quarnix/shared/doublingDelay"
import { environmentPresentations } from "./environments"

/** After so many breaks, the work itself is probably the cause, such as a file that crashes the computer's program. */
const MOST_BREAKS = 5

const pauseMs = doublingDelay(1000, 16_000)

const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** Whether the computer could not be reached, so that trying again may help. */
export const isBreak = (error: unknown): boolean =>
  isLostConnection(error) || error instanceof ConnectionTransientError

const refuseEnded = (signal: AbortSignal) => {
  if (signal.aborted) throw new Error("Nobody waits for it any more.")
}

/** Resolves once the computer is connected, or nobody waits for it any more. */
const untilConnected = (environmentId: EnvironmentId, signal: AbortSignal): Promise<void> =>
  new Promise((resolve) => {
    const cell = environmentPresentations.presentationAtom(environmentId)
    const look = () => {
      if (!signal.aborted && appAtomRegistry.get(cell)?.connection.phase !== "connected") return
      unsubscribe()
      signal.removeEventListener("abort", look)
      resolve()
    }
    const unsubscribe = appAtomRegistry.subscribe(cell, look)
    signal.addEventListener("abort", look)
    look()
  })

/**
 * Has a computer do something as soon as it is connected, however long that takes, and again after the connection broke off.
 * Only for what does no harm when it is done twice. Rejects with any other error.
 */
export const acrossBreaks = async <A>(
  environmentId: EnvironmentId,
  signal: AbortSignal,
  work: () => Promise<A>
): Promise<A> => {
  for (let breaks = 1; ; breaks++) {
    await untilConnected(environmentId, signal)
    refuseEnded(signal)
    try {
      return await work()
    } catch (error) {
      if (signal.aborted || !isBreak(error) || breaks === MOST_BREAKS) throw error
      await pause(pauseMs(breaks))
    }
  }
}

/** How long a download waits for its computer. To change from one network to another, or to take a lift, takes less. */
const PATIENCE_MS = 60_000

/** Asks for the piece of a file that begins at this offset. A short break of the connection does not end the download. */
export const readPiece = <A>(
  environmentId: EnvironmentId,
  offset: number,
  ask: () => Promise<A>
): Promise<A> => {
  // If the first piece does not come, nothing is lost yet, and there may be a copy on the phone.
  if (offset === 0) return ask()
  const patience = new AbortController()
  const timer = setTimeout(() => patience.abort(), PATIENCE_MS)
  // The removal of a computer waits for the end of its downloads.
  const unsubscribe = appAtomRegistry.subscribe(
    environmentPresentations.presentationAtom(environmentId),
    (computer) => computer === null && patience.abort()
  )
  return (
    acrossBreaks(environmentId, patience.signal, ask)
      // The last try says why nothing comes.
      .catch((error: unknown) => (patience.signal.aborted ? ask() : Promise.reject(error)))
      .finally(() => {
        clearTimeout(timer)
        unsubscribe()
      })
  )
}

import { useEffect, useState, useSyncExternalStore } from "react"
import { isForegroundHandoffActive } from "../../platform/device/foregroundHandoff"
import { makeScreenWorks, type ScreenWorks } from "./screenWorks"
import { useWhenLeft } from "./useWhenLeft"

/**
 * What happens to work when another screen covers this one. "goesOn" is only for work that gives nothing to other apps and asks
 * the user nothing.
 */
type WhenCovered = "ends" | "goesOn"

/** When work was last cut off because its screen was gone. */
let cutOffAt = Number.NEGATIVE_INFINITY

export const wasWorkCutOff = (withinMs: number): boolean => Date.now() - cutOffAt < withinMs

/**
 * Pieces of work that end when their screen is gone or covered: whatever they open would come over what the lawyer reads by then,
 * perhaps about another client.
 */
export const useScreenWorks = (whenCovered: WhenCovered = "ends"): ScreenWorks => {
  const [works] = useState(makeScreenWorks)
  useWhenLeft(() => whenCovered === "ends" && works.cancelAll())
  useEffect(
    () => () => {
      // If the system's list of apps to share with is already open, the user misses nothing.
      if (works.cancelAll() && !isForegroundHandoffActive()) cutOffAt = Date.now()
    },
    [works]
  )
  return works
}

/**
 * Like `useScreenWorks`, for one piece of work at a time: a second press while it is running does nothing. After `cancel`, or
 * once the screen shows another `subject`, its errors are not reported.
 */
export const useScreenWork = (subject = "", whenCovered?: WhenCovered) => {
  const works = useScreenWorks(whenCovered)
  const isRunning = useSyncExternalStore(works.subscribe, () => works.isRunning(subject))
  useEffect(() => () => works.cancel(subject), [works, subject])
  return {
    isRunning,
    /** `work` has to stop at its signal. Errors after the signal are not reported. */
    run: (work: (signal: AbortSignal) => Promise<void>, onFailure: (error: unknown) => void) =>
      works.run(subject, work, onFailure),
    cancel: () => works.cancel(subject)
  }
}

import { useEffect, useState, useSyncExternalStore } from "react"
import { makeScreenWorks } from "./screenWorks"

/**
 * Work that ends with its screen, such as fetching a file, one piece at a time: a second press while it is under way does
 * nothing. After `cancel`, when the screen is gone, or once it shows another `subject`, nothing more is heard of it.
 */
export const useScreenWork = (subject = "") => {
  const [works] = useState(makeScreenWorks)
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

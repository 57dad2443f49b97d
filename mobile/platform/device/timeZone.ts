import { appState } from "./appState"
import { isForegroundHandoffActive } from "./foregroundHandoff"
import { restart } from "./restart"
import { saveEverything } from "./savedBeforeEnd"
import { unfinishedWork } from "./unfinishedWork"

// Android's engine looks up the time zone when the app starts, and never again. Whoever lands in another one would go on with
// the hours and days of the old one, for as long as the system lets the app live. The system writes the time as it is there.

/** Whether the engine's clock shows what the system's does. */
const isSystemsTime = (): boolean => {
  const now = new Date()
  // oxlint-disable-next-line no-restricted-properties -- A formatter that is kept would keep its time zone, too.
  return now.toTimeString().startsWith(now.toLocaleTimeString("en-GB"))
}

/** Starts the app anew when the user comes back to it in another time zone. To be called once. */
export const followTimeZone = (): void => {
  let isErrand = false
  // If the two clocks never agree, starting anew does not help.
  let haveAgreed = false
  appState.subscribe((state) => {
    if (state === "background") isErrand = isForegroundHandoffActive()
    if (isSystemsTime()) haveAgreed = true
    else if (haveAgreed && state === "active" && !isErrand && unfinishedWork().length === 0) {
      // What cannot be saved would be lost by starting anew. So that waits until the next time.
      saveEverything()
        .then(restart)
        .catch(() => undefined)
    }
  })
}

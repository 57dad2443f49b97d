import { links } from "../exchange/links"
import { appState } from "./appState"
import { appUpdates } from "./appUpdates"
import { isForegroundHandoffActive } from "./foregroundHandoff"
import { AT_ONCE_MS, LONG_ABSENCE_MS } from "./longAbsence"
import { restart } from "./restart"
import { saveEverything } from "./savedBeforeEnd"
import { isAtWork, unfinishedWork } from "./unfinishedWork"

// Android's engine looks up the time zone when the app starts, and never again. Whoever lands in another one would go on with
// the hours and days of the old one, for as long as the system lets the app live. The system writes the time as it is there.

/**
 * The engine's clock and the system's are first compared so many milliseconds after the start. The comparison takes long, and the
 * first screen goes before it.
 */
const FIRST_COMPARED_AFTER_MS = 5000

/** Whether the engine's clock shows what the system's does. */
const isSystemsTime = (): boolean => {
  const now = new Date()
  // oxlint-disable-next-line no-restricted-properties -- A formatter that is kept would keep its time zone, too.
  return now.toTimeString().startsWith(now.toLocaleTimeString("en-GB"))
}

/** Starts the app anew when the user comes back to it after a long absence, in another time zone. To be called once. */
export const followTimeZone = (): void => {
  /** When the user left the app. Null if the app itself has led her out, such as to the camera. */
  let leftAt: number | null = null
  // Where the two clocks never agree, starting anew does not help.
  let haveAgreed = false
  // The user may land with the app in front of her. The clocks then differ already when she first leaves it.
  setTimeout(() => {
    if (isSystemsTime()) haveAgreed = true
  }, FIRST_COMPARED_AFTER_MS)

  const startAnew = async (backAt: number) => {
    const isUnwanted = () =>
      // Starting anew would lose what cannot be saved. So the app waits until the next long absence. It does not wait for what was
      // left in a calculator: for hours, all screens could take yesterday for today.
      isAtWork() ||
      Date.now() - backAt >= AT_ONCE_MS ||
      // The app starts anew to install this update, and would do so twice. But an update waits for calculators.
      (appUpdates.activity().isPending && unfinishedWork().length === 0) ||
      // The app has followed this link already. After a new start, it would show its first screen instead.
      links.hasBroughtUser()
    if (isUnwanted()) return
    await saveEverything()
    if (!isUnwanted()) await restart()
  }

  appState.subscribe((state) => {
    const now = Date.now()
    if (state === "background") leftAt = isForegroundHandoffActive() ? null : now
    if (isSystemsTime()) haveAgreed = true
    else if (haveAgreed && state === "active" && leftAt !== null && now - leftAt >= LONG_ABSENCE_MS) {
      startAnew(now).catch(() => undefined)
    }
  })
}

import { useEffect } from "react"
import { getAccountUserId } from "../account/accountSession"
import { useGreetingName, useInitial } from "../frame/MainTabTopBar"
import { usePreferences } from "../persistence/preferences/preferencesState"
import { onceShown } from "../platform/screen/onceShown"
import { themePreferences } from "../theme/appearance/themePreferences"
import { localDateKey } from "../theme/time/calendarDate"
import type { WorkbenchSource } from "../workbench/rules/workbenchItems"
import { workbenchPicture } from "../workbench/rules/workbenchPicture"
import { firstPicture } from "./firstPicture"

/** The picture is stored for the next start once nothing in it has changed for this long. */
const QUIET_MS = 1000

/** The longest time for which the picture may cover the app. */
const MOST_PATIENCE_MS = 2000

/**
 * Removes the picture after a while in any case: without a workbench, or on another first screen, nothing else would.
 */
export const useEndOfFirstPicture = (): void =>
  useEffect(() => {
    const timer = setTimeout(firstPicture.lift, MOST_PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [])

/**
 * Keeps what the first screen shows for the next start, and takes the picture of the last one away once there is
 * something to show in its place.
 */
export const useFirstPicture = (shown: ReadonlyArray<WorkbenchSource>, isAllKnown: boolean): void => {
  const initial = useInitial()
  const name = useGreetingName()
  const look = usePreferences(themePreferences)
  const isDrawn = shown.some(({ snapshot }) => snapshot !== null)
  useEffect(() => (isDrawn ? onceShown(firstPicture.lift) : undefined), [isDrawn])

  useEffect(() => {
    if (!isDrawn || look === null) return
    const keep = () => {
      // After signing out, the screen stays for a moment. Its cases must not be stored for the next user to see.
      if (getAccountUserId() === null) return
      const work = workbenchPicture(shown, localDateKey(new Date()), isAllKnown)
      firstPicture.keep({ version: 6, initial, name, ...work, look })
    }
    const timer = setTimeout(keep, QUIET_MS)
    return () => clearTimeout(timer)
  }, [isDrawn, shown, isAllKnown, initial, name, look])
}

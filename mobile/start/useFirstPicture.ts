import type { VeskoraWorkbenchEvent } from "@quarnix/contracts/product/workbenchMethods"
import { useEffect, useEffectEvent } from "react"
import { getAccountUserId } from "../account/accountSession"
import { useInitial } from "../frame/MainTabTopBar"
import { useAppearancePreferences } from "../theme/appearance/appearance"
import { onceShown } from "../platform/screen/onceShown"
import { type CalendarDate, plusDays, writtenDate } from "../theme/time/calendarDate"
import { monthGridRange } from "../workbench/rules/calendar"
import { WORKBENCH_REVIEW_LOOKBACK_DAYS, type WorkbenchSource } from "../workbench/rules/workbenchItems"
import { type FirstPicture, firstPicture } from "./firstPicture"

/** The workbench is stored for the next start once it has not changed for this long. */
const QUIET_MS = 1000

/** The longest time for which the picture may cover the app. */
const MOST_PATIENCE_MS = 2000

const isAroundMonthOf = (today: CalendarDate) => {
  const { days, firstDay } = monthGridRange(today)
  const from = plusDays(firstDay, -WORKBENCH_REVIEW_LOOKBACK_DAYS)
  const end = plusDays(firstDay, 2 * days)
  return ({ startsAt }: VeskoraWorkbenchEvent): boolean => {
    const date = writtenDate(startsAt)
    return date !== null && date >= from && date < end
  }
}

/** A workbench may hold years. The picture shows what is open, and the dates around this month. */
const inPicture = ({ environmentId, label, snapshot }: WorkbenchSource): FirstPicture["sources"] => {
  if (snapshot === null) return []
  const today = writtenDate(snapshot.today)
  const events = today === null ? [] : snapshot.events.filter(isAroundMonthOf(today))
  const tasks = snapshot.tasks.filter(({ status }) => status !== "done")
  return [{ environmentId, label, snapshot: { ...snapshot, events, tasks } }]
}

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
export const useFirstPicture = (shown: ReadonlyArray<WorkbenchSource>): void => {
  const initial = useInitial()
  const { appearance, materialYouStyleLayoutEnabled, themeIds, themeMode } = useAppearancePreferences()
  const isDrawn = shown.some(({ snapshot }) => snapshot !== null)
  useEffect(() => (isDrawn ? onceShown(firstPicture.lift) : undefined), [isDrawn])

  const keep = useEffectEvent((sources: ReadonlyArray<WorkbenchSource>) => {
    // The screen stands a moment longer than the session: nobody else must find these cases.
    if (getAccountUserId() === null) return
    const { baseFontSize } = appearance
    const look = { baseFontSize, themeMode, ...themeIds, layoutEnabled: materialYouStyleLayoutEnabled }
    firstPicture.keep({ version: 4, initial, sources: sources.flatMap(inPicture), look })
  })
  useEffect(() => {
    if (!isDrawn) return
    const timer = setTimeout(() => keep(shown), QUIET_MS)
    return () => clearTimeout(timer)
  }, [isDrawn, shown])
}

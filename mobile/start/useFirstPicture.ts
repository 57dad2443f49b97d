import { useEffect, useRef } from "react"
import { useWindowDimensions } from "react-native"
import { useInitial } from "../frame/MainTabTopBar"
import { useAppearancePreferences } from "../theme/appearance"
import type { RememberedRow } from "../thread-list/rows/ConversationListRow"
import { firstPicture } from "./firstPicture"

/** No row is lower: so many fill the window. */
const LOWEST_ROW = 60

/** A list that changes all the time is written down when it rests. */
const QUIET_MS = 1000

type FirstRows = (count: number) => ReadonlyArray<RememberedRow>

/**
 * Keeps what the first screen shows for the next start, and takes the picture of the last one away. The list calls the
 * result whenever it has been drawn.
 */
export const useFirstPicture = (isDrawn: boolean): ((firstRows: FirstRows) => void) => {
  const initial = useInitial()
  const { height } = useWindowDimensions()
  const { appearance, materialYouStyleLayoutEnabled, themeIds, themeMode } = useAppearancePreferences()
  useEffect(() => {
    if (!isDrawn) return
    // The list measures its rows before it shows them.
    const frame = requestAnimationFrame(() => requestAnimationFrame(firstPicture.lift))
    return () => cancelAnimationFrame(frame)
  }, [isDrawn])

  const keep = (firstRows: FirstRows) => {
    const rows = firstRows(Math.ceil(height / LOWEST_ROW))
    if (rows.length === 0) return firstPicture.forget()
    const { baseFontSize } = appearance
    const look = { baseFontSize, themeMode, ...themeIds, layoutEnabled: materialYouStyleLayoutEnabled }
    firstPicture.keep({ version: 3, initial, rows, look })
  }
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  return (firstRows) => {
    clearTimeout(timer.current)
    timer.current = setTimeout(() => keep(firstRows), QUIET_MS)
  }
}

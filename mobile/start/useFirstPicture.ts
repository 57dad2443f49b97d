import type { ScopedProject, ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { useEffect } from "react"
import { useWindowDimensions } from "react-native"
import { useInitial } from "../frame/MainTabTopBar"
import { useAppearancePreferences } from "../theme/appearance"
import { groupConversations } from "../thread-list/conversationGroups"
import { firstPicture } from "./firstPicture"

/** No row is lower: so many fill the window. */
const LOWEST_ROW = 48

/** A list that changes all the time is written down when it rests. */
const QUIET_MS = 1000

/** Keeps what the first screen shows for the next start, and takes the picture of the last one away. */
export const useFirstPicture = (
  threads: ReadonlyArray<ScopedThreadShell>,
  projects: ReadonlyArray<ScopedProject>
): void => {
  const initial = useInitial()
  const { height } = useWindowDimensions()
  const { appearance, materialYouStyleLayoutEnabled, themeIds, themeMode } = useAppearancePreferences()
  const { dark, light } = themeIds
  const { baseFontSize } = appearance
  const isDrawn = threads.length > 0 && projects.length > 0
  useEffect(() => {
    if (!isDrawn) return
    // The list measures its rows before it shows them.
    const frame = requestAnimationFrame(() => requestAnimationFrame(firstPicture.lift))
    return () => cancelAnimationFrame(frame)
  }, [isDrawn])
  useEffect(() => {
    const timer = setTimeout(() => {
      const items = groupConversations(threads, projects).slice(0, Math.ceil(height / LOWEST_ROW))
      if (items.length === 0) return firstPicture.forget()
      const look = { baseFontSize, themeMode, light, dark, layoutEnabled: materialYouStyleLayoutEnabled }
      firstPicture.keep({ version: 2, initial, items, look })
    }, QUIET_MS)
    return () => clearTimeout(timer)
  }, [
    initial,
    threads,
    projects,
    height,
    baseFontSize,
    themeMode,
    light,
    dark,
    materialYouStyleLayoutEnabled
  ])
}

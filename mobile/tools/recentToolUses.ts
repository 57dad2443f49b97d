import { useEffect, useSyncExternalStore } from "react"
import { loadPreferences, updatePreferences } from "../persistence/storageFacade"
import { createRecentToolsStore } from "./recentToolsStore"

const store = createRecentToolsStore({ loadPreferences, updatePreferences })

export const { loadRecentTools, recordRecentToolUsage, subscribeRecentTools } = store

/** The remembered uses, newest first. They are read again whenever the screen becomes active. */
export const useRecentTools = (active = true) => {
  useEffect(() => {
    if (active) void loadRecentTools()
  }, [active])
  return useSyncExternalStore(subscribeRecentTools, store.recentTools)
}

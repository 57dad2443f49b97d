import { useEffect, useSyncExternalStore } from "react"
import { definePreferences } from "../persistence/preferences"
import { loadPreferences, updatePreferences } from "../persistence/storageFacade"
import { sanitizeRecentTools } from "./recentTools"
import { createRecentToolsStore } from "./recentToolsStore"

const toolPreferences = definePreferences({
  recentTools: (value) => (Array.isArray(value) ? sanitizeRecentTools(value) : undefined)
})

const store = createRecentToolsStore({
  load: async () => (await loadPreferences(toolPreferences)).recentTools,
  update: async (change) => {
    const saved = await updatePreferences(toolPreferences, ({ recentTools = [] }) => ({
      recentTools: change(recentTools)
    }))
    return saved.recentTools
  }
})

export const { loadRecentTools, recordRecentToolUsage, subscribeRecentTools } = store

/** The remembered uses, newest first. They are read again whenever the screen becomes active. */
export const useRecentTools = (active = true) => {
  useEffect(() => {
    if (active) void loadRecentTools()
  }, [active])
  return useSyncExternalStore(subscribeRecentTools, store.recentTools)
}

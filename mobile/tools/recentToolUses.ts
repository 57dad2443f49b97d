import { useEffect, useSyncExternalStore } from "react"
import { getAccountUserId, subscribeAccountSession } from "../account/accountSession"
import { type Chosen, definePreferences, text } from "../persistence/preferences/preferences"
import { loadPreferences, updatePreferences } from "../persistence/preferences/storedPreferences"
import { sanitizeRecentTools } from "./recentTools"
import { createRecentToolsStore } from "./recentToolsStore"

const readings = {
  recentTools: (value: unknown) => (Array.isArray(value) ? sanitizeRecentTools(value) : undefined),
  recentToolsAccount: text
}
const toolPreferences = definePreferences(readings)

/** They name cases and amounts, so another account on this phone must not see them. */
const ownUses = ({ recentTools = [], recentToolsAccount }: Chosen<typeof readings>) =>
  recentToolsAccount === (getAccountUserId() ?? undefined) ? recentTools : []

const store = createRecentToolsStore({
  load: async () => ownUses(await loadPreferences(toolPreferences)),
  update: async (change) =>
    ownUses(
      await updatePreferences(toolPreferences, (stored) => ({
        recentTools: change(ownUses(stored)),
        recentToolsAccount: getAccountUserId() ?? undefined
      }))
    )
})

subscribeAccountSession(() => store.loadRecentTools())

export const { loadRecentTools, recordRecentToolUsage, subscribeRecentTools } = store

/** The remembered uses, newest first. They are read again whenever the screen becomes active. */
export const useRecentTools = (active = true) => {
  useEffect(() => {
    if (active) void loadRecentTools()
  }, [active])
  return useSyncExternalStore(subscribeRecentTools, store.recentTools)
}

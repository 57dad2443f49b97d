import { useEffect, useSyncExternalStore } from "react"
import { getAccountUserId, subscribeAccountSession } from "../account/accountSession"
import { type Chosen, definePreferences, text } from "../persistence/preferences/preferences"
import { loadPreferences, updatePreferences } from "../persistence/preferences/storedPreferences"
import { sanitizeRecentTools } from "./recentTools"
import { createRecentToolsStore } from "./recentToolsStore"

const readings = {
  recentTools: (value: unknown) => (Array.isArray(value) ? sanitizeRecentTools(value) : undefined),
  recentToolsAccount: text,
  /** What other accounts have used on this phone, by their ids. */
  otherRecentTools: (value: unknown) =>
    typeof value === "object" && value !== null ? (value as Readonly<Record<string, unknown>>) : undefined
}
const toolPreferences = definePreferences(readings)

/** The uses by this account. They name cases and amounts, so another account on this phone must not see them. */
const ownUses = ({
  otherRecentTools = {},
  recentTools = [],
  recentToolsAccount
}: Chosen<typeof readings>) => {
  const account = getAccountUserId() ?? undefined
  return recentToolsAccount === account ? recentTools : sanitizeRecentTools(otherRecentTools[account ?? ""])
}

const store = createRecentToolsStore({
  load: async () => ownUses(await loadPreferences(toolPreferences)),
  update: async (change) =>
    ownUses(
      await updatePreferences(toolPreferences, (stored) => ({
        recentTools: change(ownUses(stored)),
        recentToolsAccount: getAccountUserId() ?? undefined,
        otherRecentTools: {
          ...stored.otherRecentTools,
          [stored.recentToolsAccount ?? ""]: stored.recentTools
        }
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

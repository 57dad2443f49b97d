import type { MobilePreferences, MobilePreferencesPatch } from "../persistence/preferences"
import { appendRecentTool, type RecentToolEntry, sanitizeRecentTools } from "./recentTools"

/** Where the uses are kept. An update gets what is stored, and answers with the whole record as saved. */
export interface RecentToolsStorage {
  readonly loadPreferences: () => Promise<MobilePreferences>
  readonly updatePreferences: (
    change: (current: MobilePreferences) => MobilePreferencesPatch
  ) => Promise<MobilePreferences>
}

/** The last uses of tools: shown at once, stored behind. Neither loading nor recording ever rejects. */
export const createRecentToolsStore = ({ loadPreferences, updatePreferences }: RecentToolsStorage) => {
  let list: ReadonlyArray<RecentToolEntry> = []
  /** Grows with every use, so that what was read before one never hides it. */
  let uses = 0
  const listeners = new Set<() => void>()

  const show = (next: ReadonlyArray<RecentToolEntry>) => {
    list = next
    for (const notify of listeners) notify()
  }

  /** The stored list, unless a use was recorded while it was on its way. */
  const adopt = async (reading: Promise<MobilePreferences>) => {
    const begunAt = uses
    const stored = sanitizeRecentTools((await reading).recentTools)
    if (uses === begunAt) show(stored)
    return stored
  }

  return {
    recentTools: () => list,

    subscribeRecentTools: (listener: () => void) => {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },

    loadRecentTools: async () => {
      await adopt(loadPreferences()).catch(() => {})
      return list
    },

    /** Answers with the list as stored, or as shown where it could not be. */
    recordRecentToolUsage: (entry: RecentToolEntry) => {
      uses++
      show(appendRecentTool(list, entry))
      return adopt(
        updatePreferences(({ recentTools = [] }) => ({ recentTools: appendRecentTool(recentTools, entry) }))
      ).catch(() => list)
    }
  }
}

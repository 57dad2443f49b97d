import { makeListeners } from "@quarnix/shared/listeners"
import { appendRecentTool, type RecentToolEntry } from "./recentTools"

type RecentTools = ReadonlyArray<RecentToolEntry>

/** Where the uses are kept. An update gets what is stored, and answers with what is stored then. */
interface RecentToolsStorage {
  readonly load: () => Promise<RecentTools | undefined>
  readonly update: (change: (current: RecentTools) => RecentTools) => Promise<RecentTools | undefined>
}

/** The last uses of tools: shown at once, stored behind. Neither loading nor recording ever rejects. */
export const createRecentToolsStore = ({ load, update }: RecentToolsStorage) => {
  let list: RecentTools = []
  /** Counts the uses, so that a list that was read before a use never hides it. */
  let uses = 0
  const { subscribe, tell } = makeListeners()

  const show = (next: RecentTools) => {
    list = next
    tell()
  }

  /** The stored list, unless a use was recorded while it was on its way. */
  const adopt = async (reading: Promise<RecentTools | undefined>) => {
    const begunAt = uses
    const stored = (await reading) ?? []
    if (uses === begunAt) show(stored)
    return stored
  }

  return {
    recentTools: () => list,

    subscribeRecentTools: subscribe,

    loadRecentTools: async () => {
      await adopt(load()).catch(() => {})
      return list
    },

    /** Answers with the list as stored, or as shown where it could not be. */
    recordRecentToolUsage: (entry: RecentToolEntry) => {
      uses++
      show(appendRecentTool(list, entry))
      return adopt(update((current) => appendRecentTool(current, entry))).catch(() => list)
    }
  }
}

import { makeListeners } from "@quarnix/shared/listeners"
import type { BlockMark } from "../../blocks/blockMarks"

/**
 * What the cards of one conversation share. Each card reads only its own part, so that a reply that grows, or a mark on
 * another card, does not draw it anew.
 */
export interface RichBlockHostStore {
  readonly subscribe: (listener: () => void) => () => void
  /** What the user said next after a message, by its id. */
  readonly followUpFor: (messageId: string) => string | null
  readonly setFollowUps: (followUps: ReadonlyMap<string, string>) => void
  readonly markFor: (key: string) => BlockMark | null
  readonly setServerMarks: (marks: ReadonlyMap<string, BlockMark>) => void
  readonly recordMark: (key: string, mark: BlockMark) => void
  readonly isRunning: (key: string) => boolean
  /** Does the work, unless work with the same key is running. Then it resolves to null. */
  readonly runOnce: <A>(key: string, work: () => Promise<A>) => Promise<A | null>
}

const isSame = (some: ReadonlyMap<string, string>, others: ReadonlyMap<string, string>) =>
  some.size === others.size && [...some].every(([key, value]) => others.get(key) === value)

export const makeRichBlockHostStore = (): RichBlockHostStore => {
  const { subscribe, tell } = makeListeners()
  const running = new Set<string>()
  /** Marks of actions that were started on this phone. They win over the computer's, which may be older. */
  const localMarks = new Map<string, BlockMark>()
  let serverMarks: ReadonlyMap<string, BlockMark> = new Map()
  let followUps: ReadonlyMap<string, string> = new Map()
  return {
    subscribe,
    followUpFor: (messageId) => followUps.get(messageId) ?? null,
    setFollowUps: (next) => {
      if (isSame(followUps, next)) return
      followUps = next
      tell()
    },
    markFor: (key) => localMarks.get(key) ?? serverMarks.get(key) ?? null,
    setServerMarks: (marks) => {
      serverMarks = marks
      tell()
    },
    recordMark: (key, mark) => {
      localMarks.set(key, mark)
      tell()
    },
    isRunning: (key) => running.has(key),
    runOnce: async (key, work) => {
      if (running.has(key)) return null
      running.add(key)
      tell()
      try {
        return await work()
      } finally {
        running.delete(key)
        tell()
      }
    }
  }
}

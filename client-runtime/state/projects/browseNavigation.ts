import type { ConnectionState } from "../../connection/connectionState.ts"

/** Only a connected computer is asked for a folder that nobody has opened yet. */
export const canPreloadBrowsePath = (phase: ConnectionState["phase"]): boolean => phase === "connected"

export interface BrowseNavigationCoordinator {
  /** The user has gone elsewhere: what is still loading is not applied. */
  readonly invalidate: () => void
  /** Applies what was loaded unless something newer was asked for meanwhile, and tells whether it did. */
  readonly run: <A>(load: () => Promise<A>, apply: (loaded: A) => void) => Promise<boolean>
}

/** Folders may be listed in another order than that in which they were opened. The last one opened is the one shown. */
export const createBrowseNavigationCoordinator = (): BrowseNavigationCoordinator => {
  let newest = 0
  return {
    invalidate: () => void newest++,
    run: async (load, apply) => {
      const own = ++newest
      try {
        const loaded = await load()
        if (own !== newest) return false
        apply(loaded)
        return true
      } catch (error) {
        // Nobody waits for that folder any more.
        if (own !== newest) return false
        throw error
      }
    }
  }
}

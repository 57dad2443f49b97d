import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"

/** When the user has left each conversation. Infinity while she has it before her. */
const leftAt = new Map<ScopedThreadKey, number>()

/** Whether the conversation was open at any time after `since`. An open conversation shows by itself why a message came back. */
export const wasThreadInView = (key: ScopedThreadKey, since: number): boolean =>
  (leftAt.get(key) ?? -Infinity) >= since

/** Notes that a conversation is open, until the returned function is called. */
export const noteThreadInView = (key: ScopedThreadKey): (() => void) => {
  leftAt.set(key, Infinity)
  return () => void leftAt.set(key, Date.now())
}

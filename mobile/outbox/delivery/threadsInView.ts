import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"

/** When the user has left each conversation. Infinity while she has it before her. */
const leftAt = new Map<ScopedThreadKey, number>()

/** Whether the user has had this conversation before her since then. It says itself why a message came back. */
export const wasThreadInView = (key: ScopedThreadKey, since: number): boolean =>
  (leftAt.get(key) ?? -Infinity) >= since

/** Until the returned function is called. */
export const noteThreadInView = (key: ScopedThreadKey): (() => void) => {
  leftAt.set(key, Infinity)
  return () => void leftAt.set(key, Date.now())
}

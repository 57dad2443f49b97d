import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Atom from "effect/reactivity/Atom"
import { parseThreadKey, type ThreadCellKey, threadKey } from "../scopedKeys.ts"

/**
 * A cell for each thread, which lives as long as somebody reads it. Its readers hear of it when what it says is another
 * object or value than before.
 */
export const threadFamily = <A>(
  label: string,
  read: (get: Atom.AtomContext, thread: ScopedThreadRef) => A
): ((thread: ScopedThreadRef) => Atom.Atom<A>) => {
  const cells = Atom.family((key: ThreadCellKey) => {
    const thread = parseThreadKey(key)
    return Atom.make((get) => read(get, thread)).pipe(
      Atom.setIdleTTL(0),
      Atom.withLabel(`environment-thread-${label}:${key}`)
    )
  })
  return (thread) => cells(threadKey(thread))
}

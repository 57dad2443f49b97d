import { arrayElementsEqual } from "@quarnix/client-runtime/state/scopedKeys"
import type { ThreadChange } from "@quarnix/client-runtime/state/threads/threadChanges"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"

/**
 * What was done to conversations and their computers do not show yet, in the order in which it was done. Whoever keeps it
 * writes it: `../thread-list/changes/changeThreads.ts`.
 */
export const threadChangesAtom = Atom.make<ReadonlyArray<ThreadChange>>([]).pipe(
  Atom.keepAlive,
  Atom.withEquality(arrayElementsEqual),
  Atom.withLabel("mobile:thread-changes")
)

export const changesAtComputerAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get): ReadonlyArray<ThreadChange> =>
    get(threadChangesAtom).filter((change) => change.environmentId === environmentId)
  ).pipe(Atom.withEquality(arrayElementsEqual), Atom.withLabel(`mobile:thread-changes:${environmentId}`))
)

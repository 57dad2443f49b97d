import { arrayElementsEqual } from "@quarnix/client-runtime/state/scopedKeys"
import type { ThreadChange } from "@quarnix/client-runtime/state/threads/threadChanges"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"

/**
 * What the user did to conversations and their computers do not show yet, oldest first. Only
 * `../thread-list/changes/changeThreads.ts` writes it.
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

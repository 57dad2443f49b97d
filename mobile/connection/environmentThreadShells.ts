import { useAtomValue } from "@effect/atom-react/Hooks"
import { isReachedSoon } from "@quarnix/client-runtime/connection/presentation"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { createEnvironmentThreadShellAtoms } from "@quarnix/client-runtime/state/shell/threadShellAtoms"
import { withThreadChanges } from "@quarnix/client-runtime/state/threads/threadChanges"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThreadShell } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Atom from "effect/reactivity/Atom"
import { environmentPresentations } from "./computers/environments"
import { environmentCatalog } from "./environmentCatalog"
import { environmentSnapshotAtom } from "./environmentShells"
import { changesAtComputerAtom } from "./threadChanges"
import { useCell } from "./useCell"

/** Whether a computer is away. While it is being connected it does not count as away: that mostly takes a moment. */
const isAwayAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) => {
    const connection = get(environmentPresentations.presentationAtom(environmentId))?.connection
    return connection !== undefined && !isReachedSoon(connection)
  }).pipe(Atom.withLabel(`mobile:is-away:${environmentId}`))
)

const isAtWork = ({ session }: OrchestrationThreadShell) =>
  session?.status === "running" || session?.status === "starting"

const shownSnapshotAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) => {
    const known = get(environmentSnapshotAtom(environmentId))
    const snapshot = known && withThreadChanges(known, get(changesAtComputerAtom(environmentId)))
    if (snapshot === null || !get(isAwayAtom(environmentId)) || !snapshot.threads.some(isAtWork)) {
      return snapshot
    }
    const threads = snapshot.threads.map((thread) =>
      isAtWork(thread) ? { ...thread, isOutOfReach: true } : thread
    )
    return { ...snapshot, threads }
  }).pipe(Atom.withLabel(`mobile:shown-snapshot:${environmentId}`))
)

/**
 * The conversations of all computers as lists show them: with what the user has done to them, also before their computers
 * know of it.
 */
export const environmentThreadShells = createEnvironmentThreadShellAtoms({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  snapshotAtom: shownSnapshotAtom
})

export const useThreadShells = (): ReadonlyArray<ScopedThreadShell> =>
  useAtomValue(environmentThreadShells.threadShellsAtom)

export const useThreadShell = (ref: ScopedThreadRef | null): ScopedThreadShell | null =>
  useCell(ref === null ? null : environmentThreadShells.threadShellAtom(ref))

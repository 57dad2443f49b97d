import { placesOf } from "@quarnix/client-runtime/state/places"
import { parseProjectKey, type ProjectCellKey, projectKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { EnvironmentShellState } from "@quarnix/client-runtime/state/shell/shellProjection"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { environmentCatalog } from "./environmentCatalog"
import { environmentShell } from "./environmentShells"
import { useCell } from "./useCell"

interface Listing {
  readonly isGone: boolean
  /** The latest event of its computer that the phone knew while the case was listed. */
  readonly listedAt: number
}

const NEVER_LISTED: Listing = { isGone: false, listedAt: -1 }

/** What the computer's list says of a case. While the computer is away, its last word holds. */
export const listingAfter = (
  before: Listing,
  projectId: string,
  { snapshot, status }: Pick<EnvironmentShellState, "snapshot" | "status">
): Listing => {
  // Nothing is known, for example of a removed computer that has just been paired again.
  if (snapshot === null) return { ...before, isGone: false }
  const { leftOut, projects, snapshotSequence } = snapshot
  if (placesOf(projects).has(projectId)) return { isGone: false, listedAt: snapshotSequence }
  // The case may be among the entries that the phone could not read.
  if (status !== "live" || leftOut !== undefined) return before
  // A deletion is an event, and raises the sequence. If that is as before, the computer just has not found all cases again.
  return { ...before, isGone: snapshotSequence > before.listedAt }
}

const listingAtom = Atom.family((key: ProjectCellKey) => {
  const { environmentId, projectId } = parseProjectKey(key)
  return Atom.make((get): Listing => {
    const before = Option.getOrElse(get.self<Listing>(), () => NEVER_LISTED)
    const { entries, isReady } = get(environmentCatalog.catalogValueAtom)
    return entries.has(environmentId)
      ? listingAfter(before, projectId, get(environmentShell.stateValueAtom(environmentId)))
      : { ...before, isGone: isReady }
  }).pipe(Atom.withLabel(`mobile:case-listing:${key}`))
})

export const isCaseGoneAtom = Atom.family((key: ProjectCellKey) =>
  Atom.make((get) => get(listingAtom(key)).isGone).pipe(Atom.withLabel(`mobile:is-case-gone:${key}`))
)

/** Whether the case was deleted, or its computer was removed. A case that is still being loaded is not gone. */
export const useIsCaseGone = (ref: ScopedProjectRef | null): boolean =>
  useCell(ref && isCaseGoneAtom(projectKey(ref))) ?? false

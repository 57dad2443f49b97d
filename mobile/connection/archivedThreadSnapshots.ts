import { useAtomValue } from "@effect/atom-react/Hooks"
import { arrayElementsEqual } from "@quarnix/client-runtime/state/scopedKeys"
import {
  type ArchivedThreads,
  createArchivedThreadSnapshotsAtomFamily,
  makeArchivedThreadsEnvironmentKey
} from "@quarnix/client-runtime/state/shell/archivedThreads"
import { withThreadChanges } from "@quarnix/client-runtime/state/threads/threadChanges"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import { environmentThreadShells } from "./environmentThreadShells"
import { orchestrationEnvironment } from "./orchestrationEnvironment"
import { changesAtComputerAtom } from "./threadChanges"

/** A computer may go on telling of a conversation in its list after that was archived. */
const listedIdsAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get): ReadonlyArray<string> =>
    get(environmentThreadShells.environmentThreadsAtom(environmentId)).flatMap(({ archivedAt, id }) =>
      archivedAt === null ? [id] : []
    )
  ).pipe(Atom.withEquality(arrayElementsEqual), Atom.withLabel(`mobile:listed-threads:${environmentId}`))
)

export const shownArchiveAtom = Atom.family((environmentId: EnvironmentId) =>
  Atom.make((get) =>
    AsyncResult.map(
      get(orchestrationEnvironment.archivedShellSnapshot({ environmentId, input: {} })),
      (snapshot) => {
        const shown = withThreadChanges(snapshot, get(changesAtComputerAtom(environmentId)))
        // The archive was asked for once, but the list stays current: a conversation in it is no longer archived.
        const listed = new Set(get(listedIdsAtom(environmentId)))
        return { ...shown, threads: shown.threads.filter(({ id }) => !listed.has(id)) }
      }
    )
  ).pipe(Atom.withLabel(`mobile:shown-archive:${environmentId}`))
)

const archivedThreadsAtom = createArchivedThreadSnapshotsAtomFamily({
  getSnapshotAtom: shownArchiveAtom,
  labelPrefix: "mobile:archived-thread-snapshots"
})

/** The conversations that these computers have archived, as far as they have told. */
export const useArchivedThreadSnapshots = (environmentIds: ReadonlyArray<EnvironmentId>): ArchivedThreads =>
  useAtomValue(archivedThreadsAtom(makeArchivedThreadsEnvironmentKey(environmentIds)))

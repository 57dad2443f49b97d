import { useAtomValue } from "@effect/atom-react/Hooks"
import {
  type ArchivedThreads,
  createArchivedThreadSnapshotsAtomFamily,
  makeArchivedThreadsEnvironmentKey
} from "@quarnix/client-runtime/state/shell/archivedThreads"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { orchestrationEnvironment } from "./orchestrationEnvironment"

const archivedThreadsAtom = createArchivedThreadSnapshotsAtomFamily({
  getSnapshotAtom: (environmentId) =>
    orchestrationEnvironment.archivedShellSnapshot({ environmentId, input: {} }),
  labelPrefix: "mobile:archived-thread-snapshots"
})

/** The conversations that these computers have archived, as far as they have told. */
export const useArchivedThreadSnapshots = (environmentIds: ReadonlyArray<EnvironmentId>): ArchivedThreads =>
  useAtomValue(archivedThreadsAtom(makeArchivedThreadsEnvironmentKey(environmentIds)))

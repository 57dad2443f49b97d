import { useAtomValue } from "@effect/atom-react/Hooks"
import {
  type ArchivedThreads,
  createArchivedThreadSnapshotsAtomFamily,
  makeArchivedThreadsEnvironmentKey
} from "@quarnix/client-runtime/state/shell/archivedThreads"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { orchestrationEnvironment } from "../../connection/orchestrationEnvironment"

const snapshotsAtom = createArchivedThreadSnapshotsAtomFamily({
  getSnapshotAtom: (environmentId) =>
    orchestrationEnvironment.archivedShellSnapshot({ environmentId, input: {} }),
  labelPrefix: "mobile:archived-thread-snapshots"
})

/** What the computers have archived, as far as they can be asked. */
export const useArchivedThreadSnapshots = (environmentIds: ReadonlyArray<EnvironmentId>): ArchivedThreads =>
  useAtomValue(snapshotsAtom(makeArchivedThreadsEnvironmentKey(environmentIds)))

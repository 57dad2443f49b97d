import { type ScopedThreadShell, scopeThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { EnvironmentId } from "@quarnix/contracts/identifiers"

/** A conversation at rest; "id@computer" is one of another computer. */
export const threadOf = (name: string, given: object = {}): ScopedThreadShell => {
  const [id, computer = "office"] = name.split("@")
  const [thread] = shellSnapshotFixture({ threads: [`${id}@case`] }).threads
  return { ...scopeThreadShell(EnvironmentId.make(computer), thread!), ...given } as ScopedThreadShell
}

export const idsOf = (threads: ReadonlyArray<ScopedThreadShell>): string =>
  threads.map(({ id }) => id).join(" ")

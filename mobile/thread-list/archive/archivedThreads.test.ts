import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { flattenArchivedThreads } from "./archivedThreads"

const archive = (
  computer: string,
  ...threads: ReadonlyArray<readonly [name: string, archivedAt: string | null]>
) => {
  const snapshot = shellSnapshotFixture({ projects: ["loan"], threads: threads.map(([name]) => name) })
  return {
    environmentId: EnvironmentId.make(computer),
    snapshot: {
      ...snapshot,
      threads: snapshot.threads.map((thread, place) => ({ ...thread, archivedAt: threads[place]![1] }))
    }
  }
}

const snapshots = [
  archive(
    "office",
    ["b@loan", "2026-02-02"],
    ["a@loan", "2026-02-02"],
    ["live@loan", null],
    ["lost@gone", "2026-02-09"]
  ),
  archive("home", ["old@loan", "2026-01-01"], ["new@loan", "2026-03-03"])
]

it.each([
  ["newest", "", null, "new a b old"],
  ["oldest", "", null, "old a b new"],
  ["newest", " OL", null, "old"],
  ["newest", "loan", "office", "a b"],
  ["newest", "家里", null, "new old"]
] as const)("%s first, with “%s” on %s: %s", (order, searchQuery, environmentId, expected) => {
  const rows = flattenArchivedThreads({
    snapshots,
    projects: [],
    environmentLabels: new Map([[EnvironmentId.make("home"), "家里的电脑"]]),
    environmentId: environmentId && EnvironmentId.make(environmentId),
    searchQuery,
    order
  })
  expect(rows.map(({ thread }) => thread.id).join(" ")).toBe(expected)
})

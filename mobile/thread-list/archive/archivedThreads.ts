import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import {
  type ScopedThreadShell,
  scopeProject,
  scopeThreadShell
} from "@quarnix/client-runtime/state/scopedRecords"
import type { ArchivedThreads } from "@quarnix/client-runtime/state/shell/archivedThreads"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { compareText } from "@quarnix/shared/compareText"
import { textFinder } from "@quarnix/shared/textFinder"
import type { NamedProject } from "../../connection/caseNames"
import { timeOf } from "../../docket/threadOrder"
import { rowId } from "../order/threadMoves"

export type ArchiveOrder = "newest" | "oldest"

export interface ArchivedRow {
  readonly key: ScopedThreadKey
  readonly thread: ScopedThreadShell
  readonly project: NamedProject
}

export const archivedTime = ({ archivedAt, updatedAt }: ScopedThreadShell): string => archivedAt ?? updatedAt

/**
 * Archived conversations with the text in them, in their case, or in the name of their computer. Those of a case that is
 * gone are gone with it.
 */
export const flattenArchivedThreads = ({
  environmentId,
  environmentLabels,
  order,
  projects: known,
  searchQuery,
  snapshots
}: {
  readonly snapshots: ArchivedThreads["snapshots"]
  /** The cases as the phone calls them. */
  readonly projects: ReadonlyArray<NamedProject>
  readonly environmentLabels: ReadonlyMap<EnvironmentId, string>
  /** Null for all computers. */
  readonly environmentId: EnvironmentId | null
  readonly searchQuery: string
  readonly order: ArchiveOrder
}): ReadonlyArray<ArchivedRow> => {
  const finds = textFinder(searchQuery)
  const rows = snapshots
    .filter((each) => environmentId === null || each.environmentId === environmentId)
    .flatMap(({ environmentId: computer, snapshot }) => {
      const projects = new Map<string, NamedProject>(
        [
          ...snapshot.projects.map((project) => scopeProject(computer, project)),
          ...known.filter((project) => project.environmentId === computer)
        ].map((project) => [project.id, project])
      )
      return snapshot.threads.flatMap((shell): ReadonlyArray<ArchivedRow> => {
        const project = projects.get(shell.projectId)
        if (project === undefined || shell.archivedAt === null) return []
        const isFound = [
          project.title,
          project.workspaceRoot,
          environmentLabels.get(computer) ?? "",
          shell.title
        ].some(finds)
        const thread = scopeThreadShell(computer, shell)
        return isFound ? [{ key: rowId(thread), thread, project }] : []
      })
    })
  const times = new Map(rows.map((row) => [row, timeOf(archivedTime(row.thread))]))
  const direction = order === "newest" ? -1 : 1
  return rows.toSorted(
    (a, b) =>
      direction * (times.get(a)! - times.get(b)!) ||
      compareText(a.thread.title, b.thread.title) ||
      compareText(a.key, b.key)
  )
}

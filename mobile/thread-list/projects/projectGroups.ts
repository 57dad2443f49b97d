import {
  hasTrailingPathSeparator,
  normalizeProjectPathForComparison,
  separatorOf
} from "@quarnix/client-runtime/state/projects/projectPaths"
import { scopedProjectKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { toSortableTimestamp } from "@quarnix/client-runtime/state/threads/sortableTimestamp"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { foldersToName, ownTitle, withPlace } from "../../connection/caseNames"
import { WORKBENCH_PROJECT_ID, WORKBENCH_TITLE } from "../../connection/workbenchProject"

// One case can lie on several computers, and one folder be opened twice: lists show it once.

export type ProjectGroupingMode = "repository" | "repository_path" | "separate"

/** The key of one folder on one computer. */
export const derivePhysicalProjectKey = ({ environmentId, workspaceRoot }: ScopedProject): string =>
  `${environmentId}:${normalizeProjectPathForComparison(workspaceRoot)}`

/** Where a project lies below the root of its repository; empty at the root itself and outside of it. */
const subPath = ({ repositoryIdentity, workspaceRoot }: ScopedProject): string => {
  const root = normalizeProjectPathForComparison(repositoryIdentity?.rootPath ?? "")
  const folder = normalizeProjectPathForComparison(workspaceRoot)
  if (root === "") return ""
  // The root of a drive ends with a separator already.
  const prefix = hasTrailingPathSeparator(root) ? root : root + separatorOf(root)
  return folder.startsWith(prefix) ? folder.slice(prefix.length).replaceAll("\\", "/") : ""
}

const deriveLogicalProjectKey = (project: ScopedProject, mode: ProjectGroupingMode): string => {
  const repository = project.repositoryIdentity?.canonicalKey
  if (mode === "separate" || !repository) return derivePhysicalProjectKey(project)
  const path = mode === "repository_path" ? subPath(project) : ""
  return path === "" ? repository : `${repository}::${path}`
}

/** Of several records of one folder the one that changed last speaks for it. */
const newest = (projects: ReadonlyArray<ScopedProject>): ScopedProject | undefined => {
  const timeOf = ({ createdAt, updatedAt }: ScopedProject) =>
    toSortableTimestamp(updatedAt) ?? toSortableTimestamp(createdAt) ?? 0
  return projects.toSorted((a, b) => timeOf(b) - timeOf(a) || (a.id < b.id ? 1 : -1))[0]
}

const distinct = (values: ReadonlyArray<string | null | undefined>) => [
  ...new Set(values.map((value) => value?.trim()).filter((value) => value))
]

const deriveProjectGroupLabel = (projects: ReadonlyArray<ScopedProject>): string => {
  const [first] = projects
  const titles = distinct(projects.map(ownTitle))
  const displayNames = distinct(projects.map(({ repositoryIdentity }) => repositoryIdentity?.displayName))
  const names = distinct(projects.map(({ repositoryIdentity }) => repositoryIdentity?.name))
  const given = titles.length === 1 && ![...displayNames, ...names].includes(titles[0]) ? titles : []
  const [label] = [given, displayNames, names].find((found) => found.length === 1) ?? []
  return projects.length > 1 && label ? label : first ? ownTitle(first) : ""
}

/** One case as lists and pickers show it. */
export interface HomeProjectScope {
  readonly key: string
  readonly title: string
  /** One project for each folder of the case. */
  readonly projects: ReadonlyArray<ScopedProject>
  /** Every record of the case: conversations may belong to any. */
  readonly projectRefs: ReadonlyArray<ScopedProjectRef>
}

/** Groups projects into cases, in the order of the projects. */
export const buildProjectGroups = (
  projects: ReadonlyArray<ScopedProject>,
  modeOf: (project: ScopedProject) => ProjectGroupingMode
): ReadonlyArray<HomeProjectScope> => {
  const folders = [...Map.groupBy(projects, derivePhysicalProjectKey).values()].map((records) => {
    const winner = newest(records)!
    const identified = newest(records.filter(({ repositoryIdentity }) => repositoryIdentity)) ?? winner
    const named = winner.repositoryIdentity ? winner : identified
    return { winner, records, key: deriveLogicalProjectKey(named, modeOf(winner)) }
  })
  return [...Map.groupBy(folders, ({ key }) => key)].map(([key, members]) => {
    const winners = members.map(({ winner }) => winner)
    return {
      key,
      title: deriveProjectGroupLabel(winners),
      projects: winners,
      projectRefs: members.flatMap(({ records }) =>
        records.map((record) => ({ environmentId: record.environmentId, projectId: record.id }))
      )
    }
  })
}

/** Groups all projects in the same way. If a computer has two cases of one name, each has its folder before the name. */
export const buildHomeProjectScopes = ({
  environmentId,
  projectGroupingMode,
  projects
}: {
  readonly projects: ReadonlyArray<ScopedProject>
  /** Null for all computers. */
  readonly environmentId: string | null
  readonly projectGroupingMode: ProjectGroupingMode
}): ReadonlyArray<HomeProjectScope> => {
  const scopes = buildProjectGroups(
    projects.filter((project) => environmentId === null || project.environmentId === environmentId),
    () => projectGroupingMode
  ).map((scope) => {
    const [first] = scope.projects
    return { ...scope, environmentId: first?.environmentId ?? "", folder: first?.workspaceRoot ?? "" }
  })
  const folders = foldersToName(scopes)
  return scopes.map((scope) => {
    const { key, projectRefs, projects: ofScope, title } = scope
    return { key, title: withPlace(folders.get(scope), title), projects: ofScope, projectRefs }
  })
}

interface OfCase extends ScopedProjectRef {
  /** What the case was called when it was chosen: the phone may not know it any more, or not yet. */
  readonly projectTitle?: string | undefined
}

/** How lists name the case that a conversation or a task belongs to. */
export const projectNames = (
  scopes: ReadonlyArray<Pick<HomeProjectScope, "projectRefs" | "title">>
): ((of: OfCase) => string) => {
  const titles = new Map(
    scopes.flatMap(({ projectRefs, title }) =>
      projectRefs.map(
        ({ environmentId, projectId }) => [scopedProjectKey(environmentId, projectId), title] as const
      )
    )
  )
  return ({ environmentId, projectId, projectTitle = "" }) =>
    projectId === WORKBENCH_PROJECT_ID
      ? WORKBENCH_TITLE
      : (titles.get(scopedProjectKey(environmentId, projectId)) ?? projectTitle)
}

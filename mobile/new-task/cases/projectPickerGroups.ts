import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { groupedBy } from "@quarnix/shared/groupedBy"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { caseEntryKey, WORKBENCH_PROJECT_ID } from "../../thread-list/caseListEntries"
import type { HomeProjectScope } from "../../thread-list/projects/projectGroups"

/** How the part of a computer is called that belongs to no case. */
export const PROJECT_PICKER_WORKBENCH_TITLE = "对话"

interface ProjectPickerRow extends HomeProjectScope {
  readonly isWorkbench: boolean
}

interface ProjectPickerGroup {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly online: boolean
  readonly rows: ReadonlyArray<ProjectPickerRow>
}

export const isWorkbench = ({ id }: Pick<ScopedProject, "id">): boolean => id === WORKBENCH_PROJECT_ID

/** The case with these of its projects only. Null when none is left. */
export const scopeWithProjects = (
  scope: HomeProjectScope,
  keeps: (project: Pick<ScopedProject, "environmentId" | "id">) => boolean
): HomeProjectScope | null => {
  const projects = scope.projects.filter(keeps)
  const [representative] = projects
  return representative === undefined
    ? null
    : {
        ...scope,
        representative,
        projects,
        projectRefs: scope.projectRefs.filter(({ environmentId, projectId }) =>
          keeps({ environmentId, id: projectId })
        )
      }
}

/** By computer, those that are there first. What belongs to no case stands before the cases. */
export const buildProjectPickerGroups = ({
  environments,
  scopes
}: {
  readonly scopes: ReadonlyArray<HomeProjectScope>
  readonly environments: ReadonlyArray<{
    readonly environmentId: EnvironmentId
    readonly label: string
    readonly connected: boolean
  }>
}): ReadonlyArray<ProjectPickerGroup> => {
  const rows = scopes.flatMap((scope) =>
    [...new Set(scope.projects.map(({ environmentId }) => environmentId))].flatMap((environmentId) =>
      [true, false].flatMap((wanted): ReadonlyArray<ProjectPickerRow> => {
        const part = scopeWithProjects(
          scope,
          (project) => project.environmentId === environmentId && isWorkbench(project) === wanted
        )
        if (part === null) return []
        const key = JSON.stringify([scope.key, environmentId, wanted])
        const title = wanted ? PROJECT_PICKER_WORKBENCH_TITLE : scope.title
        return [{ ...part, key, title, isWorkbench: wanted }]
      })
    )
  )
  const groups = [...groupedBy(rows, ({ representative }) => representative.environmentId)].map(
    ([environmentId, own]): ProjectPickerGroup => {
      const computer = environments.find((each) => each.environmentId === environmentId)
      return {
        environmentId,
        label: computer?.label ?? "电脑",
        online: computer?.connected ?? false,
        rows: own.toSorted((a, b) => Number(b.isWorkbench) - Number(a.isWorkbench))
      }
    }
  )
  return groups.toSorted((a, b) => Number(b.online) - Number(a.online))
}

/** One line of the list: the name of a computer, or a case on the card below it. */
export type ProjectPickerLine =
  | { readonly kind: "computer"; readonly key: string; readonly title: string }
  | {
      readonly kind: "case"
      readonly key: string
      readonly scope: HomeProjectScope | ProjectPickerRow
      readonly isFirst: boolean
      readonly isLast: boolean
      /** Its computer is away. */
      readonly dimmed: boolean
    }

export const caseLines = (
  scopes: ReadonlyArray<HomeProjectScope | ProjectPickerRow>,
  dimmed = false
): ReadonlyArray<ProjectPickerLine> =>
  scopes.map((scope, index) => ({
    kind: "case",
    key: scope.key,
    scope,
    isFirst: index === 0,
    isLast: index === scopes.length - 1,
    dimmed
  }))

/** Each computer's cases on a card of their own, under its name where there are several. */
export const groupLines = (groups: ReadonlyArray<ProjectPickerGroup>): ReadonlyArray<ProjectPickerLine> =>
  groups.flatMap(({ environmentId, label, online, rows }) => {
    const title = `${label} · ${online ? "在线" : "离线"}`
    const name = groups.length > 1 ? [{ kind: "computer", key: environmentId, title } as const] : []
    return [...name, ...caseLines(rows, !online)]
  })

/** The cases that are meant by a few letters: of the title, or of what `texts` says of them by their keys. */
export const findScopes = (
  scopes: ReadonlyArray<HomeProjectScope>,
  query: string,
  texts: ReadonlyMap<string, string>
): ReadonlyArray<HomeProjectScope> => {
  const wanted = query.trim().toLowerCase()
  return scopes.filter(
    ({ projectRefs, title }) =>
      title.toLowerCase().includes(wanted) ||
      projectRefs.some((project) => texts.get(caseEntryKey(project))?.includes(wanted) === true)
  )
}

/** The project that a row stands for: the one on this computer, if there is one. */
export const getProjectScopeSelectionTarget = (
  { projects, representative }: Pick<HomeProjectScope, "projects" | "representative">,
  environmentId: string | null
): ScopedProject => projects.find((project) => project.environmentId === environmentId) ?? representative

export const isSelectedProject = (
  selected: ScopedProject | null,
  { environmentId, id }: Pick<ScopedProject, "environmentId" | "id">
): boolean => selected?.environmentId === environmentId && selected.id === id

/** Whether new conversations go to this row. A target may name its computer alone. */
export const isHomeProjectRowSelected = ({
  candidates,
  flowSelectedProject,
  target
}: {
  readonly target: HomeConversationTarget | null
  readonly flowSelectedProject: Pick<ScopedProject, "environmentId" | "id"> | null
  readonly candidates: ReadonlyArray<Pick<ScopedProject, "environmentId" | "id">>
}): boolean => {
  if (target?.kind !== "computer") return false
  const { environmentId } = target
  const ofFlow = flowSelectedProject?.environmentId === environmentId ? flowSelectedProject.id : undefined
  const projectId = target.projectId ?? ofFlow
  return (
    projectId !== undefined &&
    candidates.some((each) => each.environmentId === environmentId && each.id === projectId)
  )
}

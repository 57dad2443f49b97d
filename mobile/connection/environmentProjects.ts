import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createProjectEnvironmentAtoms } from "@quarnix/client-runtime/state/projects/projectEnvironmentAtoms"
import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import {
  arrayElementsEqual,
  parseProjectKey,
  type ProjectCellKey,
  projectKey
} from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { createEnvironmentProjectAtoms } from "@quarnix/client-runtime/state/shell/projectAtoms"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { entryOf } from "@quarnix/shared/entryOf"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { type NameCase, type NamedProject, namesInParts, withPlace } from "./caseNames"
import { mapsEqual } from "./computers/environmentPresentation"
import { computerNamesAtom } from "./computers/environments"
import { environmentCatalog } from "./environmentCatalog"
import { environmentSnapshotAtom } from "./environmentShells"
import { connectionAtomRuntime } from "./runtime/connectionRuntime"
import { useCell } from "./useCell"
import { WORKBENCH_PROJECT_ID, WORKBENCH_TITLE } from "./workbenchProject"

/** What can be asked of a case and of the files in its folder. */
export const projectEnvironment = createProjectEnvironmentAtoms(connectionAtomRuntime)

/** The cases by the titles that their computers give. Only for this file, because two cases may have the same title. */
const listed = createEnvironmentProjectAtoms({
  catalogValueAtom: environmentCatalog.catalogValueAtom,
  snapshotAtom: environmentSnapshotAtom
})

type Namesakes = ReadonlyMap<ScopedProject, NamedProject>

/** All cases that share their title with another one, each with a title that tells it apart. */
const namesakesAtom = Atom.make((get): Namesakes => {
  const before = Option.getOrNull(get.self<Namesakes>())
  const computers = get(computerNamesAtom)
  const cases = get(listed.projectsAtom).flatMap((project) => {
    const { environmentId, id, title, workspaceRoot: folder } = project
    const environmentLabel = computers.get(environmentId) ?? "电脑"
    return id === WORKBENCH_PROJECT_ID ? [] : [{ project, environmentId, environmentLabel, folder, title }]
  })
  return new Map(
    [...namesInParts(cases)].map(([{ project }, parts]) => {
      const named = { ...project, title: withPlace(parts.place, parts.title), parts }
      return [project, reuseUnchanged(before?.get(project), named)]
    })
  )
}).pipe(Atom.withEquality(mapsEqual), Atom.withLabel("mobile:namesakes"))

const projectAtoms = Atom.family((key: ProjectCellKey) =>
  Atom.make((get): NamedProject | null => {
    const project = get(listed.projectAtom(parseProjectKey(key)))
    if (project?.id === WORKBENCH_PROJECT_ID) return { ...project, title: WORKBENCH_TITLE }
    return project && (get(namesakesAtom).get(project) ?? project)
  }).pipe(Atom.withLabel(`mobile:project:${key}`))
)

export const environmentProjects = {
  projectsAtom: Atom.make((get): ReadonlyArray<NamedProject> => {
    const projects = get(listed.projectsAtom)
    const namesakes = get(namesakesAtom)
    return namesakes.size === 0 ? projects : projects.map((project) => namesakes.get(project) ?? project)
  }).pipe(Atom.withEquality(arrayElementsEqual), Atom.withLabel("mobile:projects")),
  projectAtom: (ref: ScopedProjectRef) => projectAtoms(projectKey(ref))
}

/** The cases of all computers. */
export const useProjects = (): ReadonlyArray<NamedProject> => useAtomValue(environmentProjects.projectsAtom)

export const useProject = (ref: ScopedProjectRef | null): NamedProject | null =>
  useCell(ref === null ? null : environmentProjects.projectAtom(ref))

/** The present title of a case, or the given earlier one while the phone does not have the case. */
export const useCaseTitleNow = (
  of: { readonly environmentId: string; readonly projectId: string; readonly title: string } | null
): string | undefined => {
  const ref = of && {
    environmentId: EnvironmentId.make(of.environmentId),
    projectId: ProjectId.make(of.projectId)
  }
  return useProject(ref)?.title ?? of?.title
}

/** The title of a case, for messages that name it outside of a view. */
export const caseTitle = (ref: ScopedProjectRef): string | undefined =>
  appAtomRegistry.get(environmentProjects.projectAtom(ref))?.title

type Places = Readonly<Record<string, string>>

/** For cases of this computer that share their title with another one: by id, the place that tells them apart. */
export const sharedCasesAtom = Atom.family((environmentId: string) =>
  Atom.make((get): Places => {
    const places = [...get(namesakesAtom).values()].flatMap(({ environmentId: own, id, parts }) =>
      own === environmentId && parts ? [[id, parts.place] as const] : []
    )
    return reuseUnchanged(Option.getOrNull(get.self<Places>()), Object.fromEntries(places))
  }).pipe(Atom.withLabel(`mobile:shared-cases:${environmentId}`))
)

/** The titles of a computer's cases, by their ids. */
const titlesAtom = Atom.family((environmentId: string) =>
  Atom.make((get): Readonly<Record<string, string>> => {
    const titles = get(environmentProjects.projectsAtom).flatMap(({ environmentId: own, id, title }) =>
      own === environmentId && id !== WORKBENCH_PROJECT_ID ? [[id, title] as const] : []
    )
    return reuseUnchanged(
      Option.getOrNull(get.self<Readonly<Record<string, string>>>()),
      Object.fromEntries(titles)
    )
  }).pipe(Atom.withLabel(`mobile:case-titles:${environmentId}`))
)

/** Gives the titles to show for cases that a computer mentions in other answers, some of them only by id. */
export const nameCaseAtom = Atom.family((environmentId: string) =>
  Atom.make((get): NameCase => {
    const places = get(sharedCasesAtom(environmentId))
    const titles = get(titlesAtom(environmentId))
    return (projectId, title) =>
      title ? withPlace(entryOf(places, projectId), title) : (entryOf(titles, projectId) ?? title)
  }).pipe(Atom.withLabel(`mobile:name-case:${environmentId}`))
)

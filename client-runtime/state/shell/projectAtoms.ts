import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import type { OrchestrationProjectShell } from "@quarnix/contracts/orchestration/projects"
import * as Atom from "effect/reactivity/Atom"
import { arrayElementsEqual, parseProjectKey, projectKey, projectRefsEqual } from "../scopedKeys.ts"
import { type ScopedProject, scopeOnce, scopeProject } from "../scopedRecords.ts"
import { indexById, type ShellCells } from "./shellCells.ts"

const NO_PROJECTS: ReadonlyArray<OrchestrationProjectShell> = Object.freeze([])

/** The cases of all computers. What a change does not touch stays the same object, from the record to the whole list. */
export const createEnvironmentProjectAtoms = ({ catalogValueAtom, snapshotAtom }: ShellCells) => {
  const scoped = scopeOnce(scopeProject)

  const environmentProjectsAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => get(snapshotAtom(environmentId))?.projects ?? NO_PROJECTS).pipe(
      Atom.withLabel(`environment-projects:${environmentId}`)
    )
  )
  const environmentProjectIndexAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) =>
      indexById<ProjectId, OrchestrationProjectShell>(get(environmentProjectsAtom(environmentId)))
    ).pipe(Atom.withLabel(`environment-project-index:${environmentId}`))
  )
  const environmentProjectRefsAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get): ReadonlyArray<ScopedProjectRef> =>
      get(environmentProjectsAtom(environmentId)).map(({ id }) => ({ environmentId, projectId: id }))
    ).pipe(Atom.withEquality(projectRefsEqual), Atom.withLabel(`environment-project-refs:${environmentId}`))
  )
  const projectRefsAtom = Atom.make((get): ReadonlyArray<ScopedProjectRef> =>
    [...get(catalogValueAtom).entries.keys()].flatMap((id) => get(environmentProjectRefsAtom(id)))
  ).pipe(Atom.withEquality(projectRefsEqual), Atom.withLabel("environment-project-refs"))

  const projectAtoms = Atom.family((key: string) => {
    const { environmentId, projectId } = parseProjectKey(key)
    return Atom.make((get) => {
      const project = get(environmentProjectIndexAtom(environmentId)).get(projectId)
      return project === undefined ? null : scoped(environmentId, project)
    }).pipe(Atom.withLabel(`environment-project:${key}`))
  })
  const projectAtom = (ref: ScopedProjectRef) => projectAtoms(projectKey(ref))

  const projectsAtom = Atom.make((get): ReadonlyArray<ScopedProject> =>
    get(projectRefsAtom).flatMap((ref) => get(projectAtom(ref)) ?? [])
  ).pipe(Atom.withEquality(arrayElementsEqual), Atom.withLabel("environment-project-list"))

  return {
    environmentProjectsAtom,
    environmentProjectIndexAtom,
    environmentProjectRefsAtom,
    projectRefsAtom,
    projectsAtom,
    projectAtom
  }
}

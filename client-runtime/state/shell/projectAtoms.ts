import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Atom from "effect/reactivity/Atom"
import { parseProjectKey, type ProjectCellKey, projectKey, projectRefsEqual } from "../scopedKeys.ts"
import { scopeProject } from "../scopedRecords.ts"
import { createRecordAtoms } from "./recordAtoms.ts"
import type { ShellCells } from "./shellCells.ts"

/** The cases of all computers. */
export const createEnvironmentProjectAtoms = (cells: ShellCells) => {
  const { allAtom, allRefsAtom, indexAtom, recordsAtom, refsAtom } = createRecordAtoms(cells, {
    name: "project",
    recordsOf: ({ projects }) => projects,
    scope: scopeProject,
    refTo: (environmentId, { id }): ScopedProjectRef => ({ environmentId, projectId: id }),
    refsEqual: projectRefsEqual
  })
  const projectAtoms = Atom.family((key: ProjectCellKey) => {
    const { environmentId, projectId } = parseProjectKey(key)
    return Atom.make((get) => get(indexAtom(environmentId)).get(projectId) ?? null).pipe(
      Atom.withLabel(`environment-project:${key}`)
    )
  })
  return {
    environmentProjectsAtom: recordsAtom,
    environmentProjectIndexAtom: indexAtom,
    environmentProjectRefsAtom: refsAtom,
    projectRefsAtom: allRefsAtom,
    projectsAtom: Atom.withLabel(allAtom, "environment-project-list"),
    projectAtom: (ref: ScopedProjectRef) => projectAtoms(projectKey(ref))
  }
}

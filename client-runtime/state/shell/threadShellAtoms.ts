import type { ScopedProjectRef, ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThreadShell } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import {
  arrayElementsEqual,
  parseProjectRefCollectionKey,
  parseThreadKey,
  projectRefCollectionKey,
  type ThreadCellKey,
  threadKey,
  threadRefsEqual
} from "../scopedKeys.ts"
import { type ScopedThreadShell, scopeThreadShell } from "../scopedRecords.ts"
import { createRecordAtoms } from "./recordAtoms.ts"
import type { ShellCells } from "./shellCells.ts"

const NO_REFS: ReadonlyArray<ScopedThreadRef> = Object.freeze([])

type RefsByProject = ReadonlyMap<ProjectId, ReadonlyArray<ScopedThreadRef>>

const NO_GROUPS: RefsByProject = new Map()

/** Groups the threads of a computer by case. A case whose threads are still the same keeps its list. */
const groupRefsByProject = (
  environmentId: EnvironmentId,
  threads: ReadonlyArray<OrchestrationThreadShell>,
  previous: RefsByProject = NO_GROUPS
): RefsByProject => {
  if (threads.length === 0) return NO_GROUPS
  const groups = new Map<ProjectId, Array<ScopedThreadRef>>()
  for (const { id, projectId } of threads) {
    const refs = groups.get(projectId) ?? []
    refs.push({ environmentId, threadId: id })
    groups.set(projectId, refs)
  }
  return new Map(
    [...groups].map(([projectId, refs]) => {
      const known = previous.get(projectId)
      return [projectId, known !== undefined && threadRefsEqual(known, refs) ? known : refs]
    })
  )
}

const groupsEqual = (a: RefsByProject, b: RefsByProject) =>
  arrayElementsEqual([...a.keys()], [...b.keys()]) && arrayElementsEqual([...a.values()], [...b.values()])

/** The conversations of all computers. */
export const createEnvironmentThreadShellAtoms = (cells: ShellCells) => {
  const { allAtom, allRefsAtom, indexAtom, orderAtom, recordsAtom, refsAtom } = createRecordAtoms(cells, {
    name: "thread",
    recordsOf: ({ threads }) => threads,
    scope: scopeThreadShell,
    refTo: (environmentId, { id }): ScopedThreadRef => ({ environmentId, threadId: id }),
    refsEqual: threadRefsEqual
  })
  const environmentThreadRefsByProjectAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => {
      const previous = Option.getOrUndefined(get.self<RefsByProject>())
      return groupRefsByProject(environmentId, get(orderAtom(environmentId)), previous)
    }).pipe(
      Atom.withEquality(groupsEqual),
      Atom.withLabel(`environment-thread-refs-by-project:${environmentId}`)
    )
  )

  const threadShellsForProjects = Atom.family((key: string) => {
    const projects = parseProjectRefCollectionKey(key)
    return Atom.make((get): ReadonlyArray<ScopedThreadShell> => {
      const found = new Set<ScopedThreadShell>()
      for (const { environmentId, projectId } of projects) {
        const threads = get(indexAtom(environmentId))
        for (const { threadId } of get(environmentThreadRefsByProjectAtom(environmentId)).get(projectId) ??
          NO_REFS) {
          const thread = threads.get(threadId)
          if (thread !== undefined) found.add(thread)
        }
      }
      return [...found]
    }).pipe(
      Atom.withEquality(arrayElementsEqual),
      Atom.withLabel(`environment-thread-shells-for-projects:${key}`)
    )
  })

  const threadShells = Atom.family((key: ThreadCellKey) => {
    const { environmentId, threadId } = parseThreadKey(key)
    return Atom.make((get) => get(indexAtom(environmentId)).get(threadId) ?? null).pipe(
      Atom.withLabel(`environment-thread-shell:${key}`)
    )
  })

  return {
    environmentThreadsAtom: recordsAtom,
    environmentThreadIndexAtom: indexAtom,
    environmentThreadRefsAtom: refsAtom,
    environmentThreadRefsByProjectAtom,
    threadRefsAtom: allRefsAtom,
    threadShellsAtom: Atom.withLabel(allAtom, "environment-thread-shell-list"),
    threadShellsForProjectRefsAtom: (refs: ReadonlyArray<ScopedProjectRef>) =>
      threadShellsForProjects(projectRefCollectionKey(refs)),
    threadShellAtom: (ref: ScopedThreadRef) => threadShells(threadKey(ref))
  }
}

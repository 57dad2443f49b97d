import type { ScopedProjectRef, ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { OrchestrationThreadShell } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import {
  arrayElementsEqual,
  parseProjectRefCollectionKey,
  parseThreadKey,
  projectRefCollectionKey,
  threadKey,
  threadRefsEqual
} from "../scopedKeys.ts"
import { type ScopedThreadShell, scopeOnce, scopeThreadShell } from "../scopedRecords.ts"
import { indexById, type ShellCells } from "./shellCells.ts"

const NO_THREADS: ReadonlyArray<OrchestrationThreadShell> = Object.freeze([])
const NO_REFS: ReadonlyArray<ScopedThreadRef> = Object.freeze([])

type RefsByProject = ReadonlyMap<ProjectId, ReadonlyArray<ScopedThreadRef>>

const NO_GROUPS: RefsByProject = new Map()

/** The groups of a case stay the same list while its threads are the same, whatever happens in other cases. */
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

/** The conversations of all computers, with the same promise as the cases: what did not change is the same object. */
export const createEnvironmentThreadShellAtoms = ({ catalogValueAtom, snapshotAtom }: ShellCells) => {
  const scoped = scopeOnce(scopeThreadShell)

  const environmentThreadsAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => get(snapshotAtom(environmentId))?.threads ?? NO_THREADS).pipe(
      Atom.withLabel(`environment-threads:${environmentId}`)
    )
  )
  const environmentThreadIndexAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) =>
      indexById<ThreadId, OrchestrationThreadShell>(get(environmentThreadsAtom(environmentId)))
    ).pipe(Atom.withLabel(`environment-thread-index:${environmentId}`))
  )
  const environmentThreadRefsAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get): ReadonlyArray<ScopedThreadRef> =>
      get(environmentThreadsAtom(environmentId)).map(({ id }) => ({ environmentId, threadId: id }))
    ).pipe(Atom.withEquality(threadRefsEqual), Atom.withLabel(`environment-thread-refs:${environmentId}`))
  )
  const environmentThreadRefsByProjectAtom = Atom.family((environmentId: EnvironmentId) =>
    Atom.make((get) => {
      const previous = Option.getOrUndefined(get.self<RefsByProject>())
      return groupRefsByProject(environmentId, get(environmentThreadsAtom(environmentId)), previous)
    }).pipe(
      Atom.withEquality(groupsEqual),
      Atom.withLabel(`environment-thread-refs-by-project:${environmentId}`)
    )
  )
  const threadRefsAtom = Atom.make((get): ReadonlyArray<ScopedThreadRef> =>
    [...get(catalogValueAtom).entries.keys()].flatMap((id) => get(environmentThreadRefsAtom(id)))
  ).pipe(Atom.withEquality(threadRefsEqual), Atom.withLabel("environment-thread-refs"))

  const threadShellsAtom = Atom.make((get): ReadonlyArray<ScopedThreadShell> =>
    [...get(catalogValueAtom).entries.keys()].flatMap((environmentId) =>
      get(environmentThreadsAtom(environmentId)).map((thread) => scoped(environmentId, thread))
    )
  ).pipe(Atom.withEquality(arrayElementsEqual), Atom.withLabel("environment-thread-shell-list"))

  const threadShellsForProjects = Atom.family((key: string) => {
    const projects = parseProjectRefCollectionKey(key)
    return Atom.make((get): ReadonlyArray<ScopedThreadShell> => {
      const found = new Set<ScopedThreadShell>()
      for (const { environmentId, projectId } of projects) {
        const threads = get(environmentThreadIndexAtom(environmentId))
        for (const { threadId } of get(environmentThreadRefsByProjectAtom(environmentId)).get(projectId) ??
          NO_REFS) {
          const thread = threads.get(threadId)
          if (thread !== undefined) found.add(scoped(environmentId, thread))
        }
      }
      return [...found]
    }).pipe(
      Atom.withEquality(arrayElementsEqual),
      Atom.withLabel(`environment-thread-shells-for-projects:${key}`)
    )
  })

  const threadShells = Atom.family((key: string) => {
    const { environmentId, threadId } = parseThreadKey(key)
    return Atom.make((get) => {
      const thread = get(environmentThreadIndexAtom(environmentId)).get(threadId)
      return thread === undefined ? null : scoped(environmentId, thread)
    }).pipe(Atom.withLabel(`environment-thread-shell:${key}`))
  })

  return {
    environmentThreadsAtom,
    environmentThreadIndexAtom,
    environmentThreadRefsAtom,
    environmentThreadRefsByProjectAtom,
    threadRefsAtom,
    threadShellsAtom,
    threadShellsForProjectRefsAtom: (refs: ReadonlyArray<ScopedProjectRef>) =>
      threadShellsForProjects(projectRefCollectionKey(refs)),
    threadShellAtom: (ref: ScopedThreadRef) => threadShells(threadKey(ref))
  }
}

import { useAtomValue } from "@effect/atom-react/Hooks"
import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { type NamedProject, ownTitle, withPlace } from "../../connection/caseNames"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useProject } from "../../connection/environmentProjects"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { caseEntryKey } from "../../docket/caseListEntries"
import { useWhileSeen } from "../../theme/navigation/useWhileSeen"
import { isStewardThread } from "../../thread-list/sections/threadSections"
import { caseDetailTopBarTitle } from "../rules/caseParties"
import { caseOverviewAtom } from "./caseDetailAtoms"

/** A case as every screen knows it, whatever its computer says of it beside. */
export interface Case {
  readonly ref: ScopedProjectRef
  /** Null until the computer has listed its cases for the first time since it was paired. */
  readonly project: NamedProject | null
  readonly title: string
  readonly computerLabel: string
  /** The conversations of the case, without the archived ones and the steward's. */
  readonly conversations: ReadonlyArray<ScopedThreadShell>
  readonly stewardThread: ScopedThreadShell | null
}

/** The conversations of a case, by its key. The list stays the same object while only other conversations change. */
const threadsOfCase = Atom.family((key: string) =>
  Atom.make((get) => {
    const threads = get(environmentThreadShells.threadShellsAtom).filter(
      (thread) => caseEntryKey(thread) === key && thread.archivedAt === null
    )
    return reuseUnchanged(Option.getOrNull(get.self<ReadonlyArray<ScopedThreadShell>>()), threads)
  }).pipe(Atom.withLabel(`mobile:threads-of-case:${key}`))
)

export const useCase = (ref: ScopedProjectRef): Case => {
  const { environmentId } = ref
  const project = useProject(ref)
  const { environments } = useTabEnvironments()
  const threads = useWhileSeen(threadsOfCase(caseEntryKey(ref)))
  const computer = environments.find((each) => each.environmentId === environmentId)
  return {
    ref,
    project,
    title: project?.title || "案件",
    computerLabel: computer?.label || "电脑",
    conversations: threads.filter((thread) => !isStewardThread(thread)),
    stewardThread: threads.find(isStewardThread) ?? null
  }
}

/** The parties against each other, or else the name of the case. `place` is set if another case has the same name. */
export const useCaseHeading = (ref: ScopedProjectRef) => {
  const { environmentId, projectId } = ref
  const { answer } = useAtomValue(caseOverviewAtom({ environmentId, input: { projectId } }))
  const project = useProject(ref)
  return {
    title: answer === null ? (project && ownTitle(project)) || "案件" : caseDetailTopBarTitle(answer),
    place: project?.parts?.place ?? null
  }
}

/** The heading of a case in one line. */
export const useCaseTitle = (ref: ScopedProjectRef): string => {
  const { place, title } = useCaseHeading(ref)
  return withPlace(place, title)
}

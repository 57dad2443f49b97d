import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProject, ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { useProject } from "../../connection/environmentProjects"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { useWhileSeen } from "../../theme/navigation/useWhileSeen"
import { isStewardThread } from "../../thread-list/sections/threadSections"
import { caseDetailTopBarTitle } from "../rules/caseParties"
import { caseOverviewAtom } from "./caseDetailAtoms"

/** A case as every screen knows it, whatever its computer says of it beside. */
export interface Case {
  readonly ref: ScopedProjectRef
  /** Null while its computer has not been heard of since it was paired. */
  readonly project: ScopedProject | null
  readonly title: string
  readonly computerLabel: string
  /** Without the archived ones, and without the steward's. */
  readonly conversations: ReadonlyArray<ScopedThreadShell>
  readonly stewardThread: ScopedThreadShell | null
}

export const useCase = (ref: ScopedProjectRef): Case => {
  const { environmentId, projectId } = ref
  const project = useProject(ref)
  const { environments } = useTabEnvironments()
  const threads = useWhileSeen(useThreadShells()).filter(
    (thread) =>
      thread.environmentId === environmentId && thread.projectId === projectId && thread.archivedAt === null
  )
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

/** The parties against each other, or else the name of the case. */
export const useCaseTitle = (ref: ScopedProjectRef): string => {
  const { environmentId, projectId } = ref
  const { answer } = useAtomValue(caseOverviewAtom({ environmentId, input: { projectId } }))
  const project = useProject(ref)
  return answer === null ? project?.title || "案件" : caseDetailTopBarTitle(answer)
}

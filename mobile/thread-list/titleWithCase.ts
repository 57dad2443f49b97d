import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { caseTitle } from "../connection/environmentProjects"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { WORKBENCH_PROJECT_ID } from "../connection/workbenchProject"

/**
 * The title of a conversation for questions and messages, where its row does not stand beside it. If another conversation has
 * the same title, the case is added: "本案律助（张某案）". Every case has a conversation of that name.
 */
export const titleWithCase = (thread: ScopedThreadShell): string => {
  const { environmentId, id, projectId, title } = thread
  const isShared = appAtomRegistry
    .get(environmentThreadShells.threadShellsAtom)
    .some((each) => each.title === title && (each.id !== id || each.environmentId !== environmentId))
  const ofCase = projectId === WORKBENCH_PROJECT_ID ? undefined : caseTitle({ environmentId, projectId })
  return isShared && ofCase !== undefined ? `${title}（${ofCase}）` : title
}

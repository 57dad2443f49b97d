import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { useProject } from "../connection/environmentProjects"
import { useRouteText } from "../theme/navigation/useRouteText"
import { selectedThreadAtom } from "../thread/creation/threadCreationAtom"

export interface ThreadCase {
  readonly environmentId: EnvironmentId
  readonly threadId: ThreadId
  /** Null while the conversation, or its case, is not known. */
  readonly project: ScopedProject | null
}

/** The case whose conversation a screen of files was opened from. */
export const useThreadCase = (route: "ThreadFile" | "ThreadFiles"): ThreadCase => {
  const given = useRouteText(route)
  const environmentId = EnvironmentId.make(given("environmentId") ?? "")
  const threadId = ThreadId.make(given("threadId") ?? "")
  const thread = useAtomValue(selectedThreadAtom({ environmentId, threadId }))
  const project = useProject(thread && { environmentId, projectId: thread.projectId })
  return { environmentId, threadId, project }
}

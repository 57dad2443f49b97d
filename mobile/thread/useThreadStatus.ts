import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { computerNameAtom, useEnvironmentPresentation } from "../connection/computers/environments"
import { connectionFloatingStatus, type FloatingWorkingStatus } from "../feed/status/floatingStatus"
import { environmentThreadDetails } from "../outbox/delivery/environmentThreadDetails"
import { threadCreationAtom } from "./creation/threadCreationAtom"
import { openUserInputAtom } from "./questions/userInputAnswers"
import { isCompactingAtom, pendingRequestsAtom, threadContentAtom } from "./threadAtoms"
import { useMendConnection } from "./useMendConnection"
import { workingSinceAtom } from "./workingSince"

/** The one thing that is worth saying of a thread above its composer, or null. */
export const useThreadStatus = (thread: ScopedThreadRef): FloatingWorkingStatus | null => {
  const { presentation } = useEnvironmentPresentation(thread.environmentId)
  const name = useAtomValue(computerNameAtom(thread.environmentId))
  const onReconnect = useMendConnection(thread.environmentId)
  const content = useAtomValue(threadContentAtom(thread)).kind
  const sync = useAtomValue(environmentThreadDetails.statusAtom(thread))
  const since = useAtomValue(workingSinceAtom(thread))
  const isCompacting = useAtomValue(isCompactingAtom(thread))
  const creation = useAtomValue(threadCreationAtom(thread))
  const hasApproval = useAtomValue(pendingRequestsAtom(thread)).approvals.length > 0
  const hasQuestion = useAtomValue(openUserInputAtom(thread)) !== null

  const connection =
    presentation &&
    connectionFloatingStatus({
      connectionError: presentation.connection.error,
      connectionState: presentation.connection.phase,
      environmentLabel: name,
      replaced: presentation.connection.blockedReason === "replaced",
      onReconnect
    })
  if (connection !== null) return connection
  // A request says more than any status.
  if (hasApproval || hasQuestion) return null
  if (creation !== null) {
    return creation.outcome?.kind === "failed" ? null : { kind: "preparing", label: "正在启动…" }
  }
  if (content === "unavailable") return null
  if (sync !== "live" && sync !== "deleted") {
    return { kind: "syncing", label: content === "ready" ? "正在同步消息…" : "正在加载消息…" }
  }
  if (content !== "ready") return null
  if (isCompacting) return { kind: "compacting" }
  return since === null ? null : { kind: "working", startedAt: since }
}

import type {
  OrchestrationThread,
  OrchestrationThreadShell
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"

export const requestIdOf = ({ payload }: OrchestrationThreadActivity): unknown =>
  typeof payload === "object" && payload !== null && "requestId" in payload ? payload.requestId : undefined

/** The requests of one kind that the agent made and nobody has answered or closed. */
export const openRequests = (
  activities: ReadonlyArray<OrchestrationThreadActivity>,
  kind: "approval" | "user-input"
): ReadonlyArray<string> => {
  const open = new Set<string>()
  for (const activity of activities) {
    const requestId = requestIdOf(activity)
    if (typeof requestId !== "string") continue
    if (activity.kind === `${kind}.requested`) open.add(requestId)
    if (activity.kind === `${kind}.resolved`) open.delete(requestId)
    if (activity.kind === `provider.${kind}.respond.failed`) open.delete(requestId)
  }
  return [...open]
}

/** Every case has one conversation with its assistant that stands above the others. */
export const STEWARD_THREAD_SUFFIX = "-steward"

/** A thread as the list shows it. */
export const shellOf = (thread: OrchestrationThread): OrchestrationThreadShell => {
  const { messages, proposedPlans, activities, checkpoints: _, deletedAt: _deleted, ...summary } = thread
  return {
    ...summary,
    latestUserMessageAt: messages.findLast(({ role }) => role === "user")?.createdAt ?? null,
    hasPendingApprovals: openRequests(activities, "approval").length > 0,
    hasPendingUserInput: openRequests(activities, "user-input").length > 0,
    hasActionableProposedPlan: proposedPlans.some(({ implementedAt }) => implementedAt === null),
    ...(thread.id.endsWith(STEWARD_THREAD_SUFFIX) ? { pinned: true as const } : {})
  }
}

import type { ScopedThread, ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import {
  DEFAULT_PROVIDER_INTERACTION_MODE,
  DEFAULT_RUNTIME_MODE
} from "@quarnix/contracts/orchestration/turnInputs"
import type { PendingThreadCreation } from "../../outbox/delivery/pendingThreadCreation"
import { deriveThreadTitleFromPrompt } from "../../outbox/delivery/threadTitle"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"

/** What a list would show of a thread, where only the thread itself is known. */
export const threadShellOfDetail = (detail: ScopedThread): ScopedThreadShell => {
  const {
    activities: _activities,
    checkpoints: _checkpoints,
    messages,
    proposedPlans: _plans,
    ...rest
  } = detail
  const { deletedAt: _deletedAt, ...summary } = rest
  return {
    ...summary,
    latestUserMessageAt: messages.findLast(({ role }) => role === "user")?.createdAt ?? null,
    hasPendingApprovals: false,
    hasPendingUserInput: false,
    hasActionableProposedPlan: false
  }
}

/** What a list would show of a thread that its first message is still to create. Null without a model to begin it with. */
export const pendingThreadCreationShell = (message: QueuedThreadMessage): ScopedThreadShell | null => {
  const { createdAt, creation, environmentId, modelSelection, text, threadId } = message
  if (creation === undefined || modelSelection === undefined) return null
  return {
    environmentId,
    id: threadId,
    projectId: creation.projectId,
    title: deriveThreadTitleFromPrompt(text),
    modelSelection,
    runtimeMode: message.runtimeMode ?? DEFAULT_RUNTIME_MODE,
    interactionMode: message.interactionMode ?? DEFAULT_PROVIDER_INTERACTION_MODE,
    branch: creation.branch,
    worktreePath: creation.workspaceMode === "worktree" ? null : creation.worktreePath,
    pullRequests: [],
    latestTurn: null,
    createdAt,
    updatedAt: createdAt,
    archivedAt: null,
    settledOverride: null,
    settledAt: null,
    session: null,
    latestUserMessageAt: createdAt,
    hasPendingApprovals: false,
    hasPendingUserInput: false,
    hasActionableProposedPlan: false
  }
}

const ENDED: ReadonlySet<string> = new Set(["error", "stopped", "interrupted"])

/**
 * The creation that the screen still shows as under way. Between the queue and the first turn, nothing else tells of
 * the thread, so the last known creation is kept.
 */
export const resolvePendingThreadCreation = ({
  detail,
  pending,
  previous
}: {
  readonly pending: PendingThreadCreation | null
  readonly previous: PendingThreadCreation | null
  readonly detail: Pick<ScopedThread, "latestTurn" | "messages" | "session"> | null
}): PendingThreadCreation | null => {
  // A message that left the queue without being delivered was thrown away.
  const candidate = pending ?? (previous?.outcome?.kind === "delivered" ? previous : null)
  if (candidate === null || candidate.outcome?.kind === "failed") return candidate
  if (ENDED.has(detail?.session?.status ?? "")) return null
  const hasBegun =
    detail !== null &&
    detail.latestTurn !== null &&
    detail.messages.some(({ id }) => id === candidate.message.messageId)
  return hasBegun ? null : candidate
}

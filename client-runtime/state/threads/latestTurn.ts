import type { TurnId } from "@quarnix/contracts/identifiers"
import type {
  ThreadMessageSentPayload,
  ThreadTurnDiffCompletedPayload,
  ThreadTurnInterruptRequestedPayload
} from "@quarnix/contracts/orchestration/eventPayloads"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type {
  OrchestrationCheckpointStatus,
  OrchestrationCheckpointSummary,
  OrchestrationLatestTurn,
  OrchestrationSession,
  OrchestrationSessionStatus
} from "@quarnix/contracts/orchestration/threadContents"

// What the events of a thread say about its latest turn.

type LatestTurn = OrchestrationLatestTurn | null
type TurnState = OrchestrationLatestTurn["state"]

/** How a running turn has ended when its session has this status. Null while the session may still work on it. */
const STATE_AFTER_SESSION: Readonly<Record<OrchestrationSessionStatus, TurnState | null>> = {
  idle: "completed",
  ready: "completed",
  error: "error",
  interrupted: "interrupted",
  stopped: "interrupted",
  starting: null,
  running: null
}

const STATE_AFTER_CHECKPOINT: Readonly<Record<OrchestrationCheckpointStatus, TurnState>> = {
  ready: "completed",
  missing: "completed",
  error: "error"
}

/** The previous turn itself when the next one says nothing new, so that nobody who shows it is disturbed. */
const reuseLatestTurn = (previous: LatestTurn, next: LatestTurn): LatestTurn =>
  previous !== null &&
  next !== null &&
  previous.turnId === next.turnId &&
  previous.state === next.state &&
  previous.requestedAt === next.requestedAt &&
  previous.startedAt === next.startedAt &&
  previous.completedAt === next.completedAt &&
  previous.assistantMessageId === next.assistantMessageId &&
  previous.sourceProposedPlan?.threadId === next.sourceProposedPlan?.threadId &&
  previous.sourceProposedPlan?.planId === next.sourceProposedPlan?.planId
    ? previous
    : next

const isRunning = (session: OrchestrationSession | null, turnId: TurnId) =>
  session?.status === "running" && session.activeTurnId === turnId

export const turnAfterMessage = (
  { latestTurn, session }: OrchestrationThread,
  { createdAt, messageId, role, streaming, turnId, updatedAt }: ThreadMessageSentPayload
): LatestTurn => {
  if (role !== "assistant" || turnId === null) return latestTurn
  if (latestTurn !== null && latestTurn.turnId !== turnId) return latestTurn
  const finished = !streaming && !isRunning(session, turnId)
  const before = latestTurn?.state
  const ended = before === "interrupted" || before === "error" ? before : "completed"
  return reuseLatestTurn(latestTurn, {
    turnId,
    state: finished ? ended : "running",
    requestedAt: latestTurn?.requestedAt ?? createdAt,
    startedAt: latestTurn?.startedAt ?? createdAt,
    completedAt: finished ? updatedAt : (latestTurn?.completedAt ?? null),
    assistantMessageId: messageId
  })
}

export const turnAfterSession = (latestTurn: LatestTurn, session: OrchestrationSession): LatestTurn => {
  const { activeTurnId, status, updatedAt } = session
  if (status === "running" && activeTurnId !== null) {
    const same = latestTurn?.turnId === activeTurnId ? latestTurn : null
    return reuseLatestTurn(latestTurn, {
      turnId: activeTurnId,
      state: "running",
      requestedAt: same?.requestedAt ?? updatedAt,
      startedAt: same?.startedAt ?? updatedAt,
      completedAt: null,
      assistantMessageId: same?.assistantMessageId ?? null
    })
  }
  const state = STATE_AFTER_SESSION[status]
  if (latestTurn?.state !== "running" || state === null) return latestTurn
  return { ...latestTurn, state, completedAt: updatedAt }
}

export const turnAfterInterrupt = (
  latestTurn: LatestTurn,
  { createdAt, turnId }: ThreadTurnInterruptRequestedPayload
): LatestTurn =>
  latestTurn === null || latestTurn.turnId !== turnId
    ? latestTurn
    : {
        ...latestTurn,
        state: "interrupted",
        startedAt: latestTurn.startedAt ?? createdAt,
        completedAt: latestTurn.completedAt ?? createdAt
      }

export const turnAfterCheckpoint = (
  { latestTurn, session }: OrchestrationThread,
  { assistantMessageId, completedAt, status, turnId }: ThreadTurnDiffCompletedPayload
): LatestTurn => {
  if (isRunning(session, turnId)) return latestTurn
  if (latestTurn !== null && latestTurn.turnId !== turnId) return latestTurn
  return {
    turnId,
    state: latestTurn?.state === "interrupted" ? "interrupted" : STATE_AFTER_CHECKPOINT[status],
    requestedAt: latestTurn?.requestedAt ?? completedAt,
    startedAt: latestTurn?.startedAt ?? completedAt,
    completedAt,
    assistantMessageId
  }
}

/** The latest turn of a thread that was reverted to this checkpoint. */
export const turnOfCheckpoint = (checkpoint: OrchestrationCheckpointSummary): OrchestrationLatestTurn => ({
  turnId: checkpoint.turnId,
  state: STATE_AFTER_CHECKPOINT[checkpoint.status],
  requestedAt: checkpoint.completedAt,
  startedAt: checkpoint.completedAt,
  completedAt: checkpoint.completedAt,
  assistantMessageId: checkpoint.assistantMessageId
})

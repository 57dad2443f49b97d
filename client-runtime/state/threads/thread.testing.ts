import {
  OrchestrationEvent,
  type OrchestrationEventType
} from "@quarnix/contracts/orchestration/orchestrationEvents"
import {
  OrchestrationThread,
  type OrchestrationThreadDetailPage,
  type OrchestrationThreadDetailSnapshot
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Schema from "effect/Schema"

const decodeThread = Schema.decodeUnknownSync(OrchestrationThread)
const decodeEvent = Schema.decodeUnknownSync(OrchestrationEvent)

/** The time on a given minute of the day on which the tests' threads happen. */
export const at = (minute: number) => new Date(Date.UTC(2026, 2, 1, 8, minute)).toISOString()

/** A thread without a turn, and what the test adds to it, as a computer sends it. */
export const threadFixture = (given: object = {}): OrchestrationThread =>
  decodeThread({
    id: "t1",
    projectId: "p1",
    title: "民间借贷纠纷",
    modelSelection: { instanceId: "codex", model: "m" },
    runtimeMode: "full-access",
    branch: null,
    worktreePath: null,
    latestTurn: null,
    createdAt: at(0),
    updatedAt: at(0),
    deletedAt: null,
    messages: [],
    activities: [],
    checkpoints: [],
    session: null,
    ...given
  })

export const snapshotFixture = (
  snapshotSequence: number,
  { page, thread }: { readonly page?: OrchestrationThreadDetailPage; readonly thread?: object } = {}
): OrchestrationThreadDetailSnapshot => ({
  snapshotSequence,
  thread: threadFixture(thread),
  ...(page && { page })
})

/** An event of the tests' thread. It happens at the minute of its sequence number. */
export const eventFixture = (
  type: OrchestrationEventType,
  payload: object = {},
  sequence = 1
): OrchestrationEvent =>
  decodeEvent({
    sequence,
    eventId: `e${sequence}`,
    aggregateKind: "thread",
    aggregateId: "t1",
    occurredAt: at(sequence),
    commandId: null,
    causationEventId: null,
    correlationId: null,
    metadata: {},
    type,
    payload: { threadId: "t1", updatedAt: at(sequence), createdAt: at(sequence), ...payload }
  })

export const messageFixture = (id: string, given: object = {}) => ({
  id,
  role: "assistant",
  text: id,
  turnId: null,
  streaming: false,
  createdAt: at(0),
  updatedAt: at(0),
  ...given
})

export const sessionFixture = (status: string, activeTurnId: string | null = null) => ({
  threadId: "t1",
  status,
  providerName: "codex",
  runtimeMode: "full-access",
  activeTurnId,
  lastError: null,
  updatedAt: at(50)
})

export const turnFixture = (turnId: string, given: object = {}) => ({
  turnId,
  state: "running",
  requestedAt: at(1),
  startedAt: at(1),
  completedAt: null,
  assistantMessageId: null,
  ...given
})

export const checkpointFixture = (turn: number, given: object = {}) => ({
  turnId: `turn${turn}`,
  checkpointTurnCount: turn,
  checkpointRef: `ref${turn}`,
  status: "ready",
  files: [],
  assistantMessageId: null,
  completedAt: at(turn),
  ...given
})

export const activityFixture = (id: string, given: object = {}) => ({
  id,
  tone: "tool",
  kind: "tool.completed",
  summary: "读取文件",
  payload: {},
  turnId: null,
  createdAt: at(0),
  ...given
})

import type { ThreadPullRequestKey } from "@quarnix/contracts/orchestration/linkedPullRequests"
import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type {
  OrchestrationCheckpointStatus,
  OrchestrationLatestTurn,
  OrchestrationMessage,
  OrchestrationSession,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"

type EventOf<Type extends OrchestrationEvent["type"]> = Extract<OrchestrationEvent, { readonly type: Type }>
type PayloadOf<Type extends OrchestrationEvent["type"]> = EventOf<Type>["payload"]

const created = (payload: PayloadOf<"thread.created">): OrchestrationThread => {
  const { threadId, ...fields } = payload
  return {
    ...fields,
    id: threadId,
    pullRequests: [],
    branchPullRequest: null,
    latestTurn: null,
    archivedAt: null,
    settledOverride: null,
    settledAt: null,
    unsettledAt: null,
    activeOrderKey: null,
    snoozedUntil: null,
    snoozedAt: null,
    deletedAt: null,
    session: null,
    messages: [],
    proposedPlans: [],
    activities: [],
    checkpoints: []
  }
}

/** Replaces the item in its place, or adds it at the end. */
const upsert = <Item extends { readonly id: string }>(items: ReadonlyArray<Item>, item: Item) =>
  items.some(({ id }) => id === item.id)
    ? items.map((old) => (old.id === item.id ? item : old))
    : [...items, item]

const grow = (old: OrchestrationMessage, next: OrchestrationMessage): OrchestrationMessage => ({
  ...old,
  ...next,
  role: old.role,
  createdAt: old.createdAt,
  updatedAt: next.streaming ? old.updatedAt : next.updatedAt,
  text: next.streaming ? old.text + next.text : next.text || old.text
})

const isWorkingOn = (session: OrchestrationSession | null, turnId: string) =>
  session?.status === "running" && session.activeTurnId === turnId

const turnAfterMessage = (
  { latestTurn: old, session }: OrchestrationThread,
  payload: PayloadOf<"thread.message-sent">
): OrchestrationLatestTurn | null => {
  const { turnId, role, streaming, createdAt, updatedAt, messageId } = payload
  if (role !== "assistant" || turnId === null || (old !== null && old.turnId !== turnId)) return old
  const finished = !streaming && !isWorkingOn(session, turnId)
  const settled = old?.state === "interrupted" || old?.state === "error" ? old.state : "completed"
  return {
    turnId,
    state: finished ? settled : "running",
    requestedAt: old?.requestedAt ?? createdAt,
    startedAt: old?.startedAt ?? createdAt,
    completedAt: finished ? updatedAt : (old?.completedAt ?? null),
    assistantMessageId: messageId
  }
}

const withMessage = (
  thread: OrchestrationThread,
  payload: PayloadOf<"thread.message-sent">
): OrchestrationThread => {
  const { threadId: _, messageId, ...fields } = payload
  const message = { id: messageId, ...fields }
  const old = thread.messages.find(({ id }) => id === messageId)
  return {
    ...thread,
    messages: upsert(thread.messages, old === undefined ? message : grow(old, message)),
    latestTurn: turnAfterMessage(thread, payload),
    checkpoints:
      payload.role === "assistant" && payload.turnId !== null
        ? thread.checkpoints.map((checkpoint) =>
            checkpoint.turnId === payload.turnId
              ? { ...checkpoint, assistantMessageId: messageId }
              : checkpoint
          )
        : thread.checkpoints
  }
}

/** How a running turn ends when its session comes to rest. */
const STATE_AT_REST: Partial<Record<OrchestrationSession["status"], OrchestrationLatestTurn["state"]>> = {
  idle: "completed",
  ready: "completed",
  error: "error",
  interrupted: "interrupted",
  stopped: "interrupted"
}

const turnAfterSession = (
  old: OrchestrationLatestTurn | null,
  { status, activeTurnId, updatedAt }: OrchestrationSession
): OrchestrationLatestTurn | null => {
  if (status === "running" && activeTurnId !== null) {
    const same = old?.turnId === activeTurnId ? old : null
    return {
      turnId: activeTurnId,
      state: "running",
      requestedAt: same?.requestedAt ?? updatedAt,
      startedAt: same?.startedAt ?? updatedAt,
      completedAt: null,
      assistantMessageId: same?.assistantMessageId ?? null
    }
  }
  const state = STATE_AT_REST[status]
  return old?.state === "running" && state !== undefined ? { ...old, state, completedAt: updatedAt } : old
}

const stateOfCheckpoint = (status: OrchestrationCheckpointStatus) =>
  status === "error" ? "error" : "completed"

const withCheckpoint = (
  thread: OrchestrationThread,
  payload: PayloadOf<"thread.turn-diff-completed">
): OrchestrationThread => {
  const { threadId: _, ...checkpoint } = payload
  const { turnId, status, completedAt, assistantMessageId } = checkpoint
  const { latestTurn: old, checkpoints, session } = thread
  const known = checkpoints.find((other) => other.turnId === turnId)
  if (status === "missing" && known !== undefined && known.status !== "missing") return thread
  const keepsTurn = isWorkingOn(session, turnId) || (old !== null && old.turnId !== turnId)
  return {
    ...thread,
    checkpoints: [...checkpoints.filter((other) => other.turnId !== turnId), checkpoint].toSorted(
      (a, b) => a.checkpointTurnCount - b.checkpointTurnCount
    ),
    latestTurn: keepsTurn
      ? old
      : {
          turnId,
          state: old?.state === "interrupted" ? "interrupted" : stateOfCheckpoint(status),
          requestedAt: old?.requestedAt ?? completedAt,
          startedAt: old?.startedAt ?? completedAt,
          completedAt,
          assistantMessageId
        }
  }
}

/** The user's messages do not name their turn. So the earliest of them stay, as many as there are turns left. */
const messagesAtCheckpoint = (
  messages: ReadonlyArray<OrchestrationMessage>,
  turns: ReadonlySet<string | null>,
  turnCount: number
) => {
  const kept = new Set(messages.filter(({ role, turnId }) => role === "system" || turns.has(turnId)))
  for (const role of ["user", "assistant"] as const) {
    const room = turnCount - [...kept].filter((message) => message.role === role).length
    const rest = messages
      .filter((message) => message.role === role && message.turnId === null && !kept.has(message))
      .toSorted((a, b) => Date.parse(a.createdAt) - Date.parse(b.createdAt))
    for (const message of rest.slice(0, Math.max(room, 0))) kept.add(message)
  }
  return messages.filter((message) => kept.has(message))
}

const reverted = (thread: OrchestrationThread, turnCount: number): OrchestrationThread => {
  const checkpoints = thread.checkpoints.filter((checkpoint) => checkpoint.checkpointTurnCount <= turnCount)
  const turns = new Set<string | null>(checkpoints.map(({ turnId }) => turnId))
  const last = checkpoints.at(-1)
  const belongs = ({ turnId }: { readonly turnId: string | null }) => turnId === null || turns.has(turnId)
  return {
    ...thread,
    checkpoints,
    messages: messagesAtCheckpoint(thread.messages, turns, turnCount),
    proposedPlans: thread.proposedPlans.filter(belongs),
    activities: thread.activities.filter(belongs),
    latestTurn:
      last === undefined
        ? null
        : {
            turnId: last.turnId,
            state: stateOfCheckpoint(last.status),
            requestedAt: last.completedAt,
            startedAt: last.completedAt,
            completedAt: last.completedAt,
            assistantMessageId: last.assistantMessageId
          }
  }
}

const isUsageReading = ({ kind }: OrchestrationThreadActivity) => kind === "context-window.updated"

/** One usage reading is kept per turn: the latest. */
const withActivity = (
  activities: ReadonlyArray<OrchestrationThreadActivity>,
  activity: OrchestrationThreadActivity
) => [
  ...activities.filter(
    (old) =>
      old.id !== activity.id &&
      !(isUsageReading(activity) && isUsageReading(old) && old.turnId === activity.turnId)
  ),
  activity
]

export const isSamePullRequest = (a: ThreadPullRequestKey, b: ThreadPullRequestKey) =>
  a.number === b.number &&
  a.host.toLowerCase() === b.host.toLowerCase() &&
  a.repository.toLowerCase() === b.repository.toLowerCase()

const withPullRequests = (
  thread: OrchestrationThread,
  pullRequests: OrchestrationThread["pullRequests"]
): OrchestrationThread => {
  const linked = thread.linkedPullRequest
  const stays = pullRequests.some(({ url, source }) => url === linked?.url && source !== "stack-dismissed")
  return { ...thread, pullRequests, linkedPullRequest: stays ? (linked ?? null) : null }
}

const changed = (thread: OrchestrationThread, event: OrchestrationEvent): OrchestrationThread => {
  switch (event.type) {
    case "thread.archived":
      return { ...thread, archivedAt: event.payload.archivedAt, titleRegeneration: null }
    case "thread.unarchived":
      return { ...thread, archivedAt: null }
    case "thread.settled":
      return {
        ...thread,
        settledOverride: "settled",
        settledAt: event.payload.settledAt,
        unsettledAt: null,
        activeOrderKey: null
      }
    case "thread.unsettled":
      return {
        ...thread,
        settledOverride: event.payload.reason === "user" ? "active" : null,
        settledAt: null,
        unsettledAt:
          thread.settledOverride === "active" ? (thread.unsettledAt ?? null) : event.payload.updatedAt
      }
    case "thread.snoozed":
      return {
        ...thread,
        snoozedUntil: event.payload.snoozedUntil,
        snoozedAt: event.payload.snoozedAt
      }
    case "thread.unsnoozed":
      return { ...thread, snoozedUntil: null, snoozedAt: null }
    case "thread.pinned":
      return {
        ...thread,
        pinnedAt: event.payload.pinnedAt,
        ...(event.payload.pinOrderKey === undefined ? {} : { pinOrderKey: event.payload.pinOrderKey })
      }
    case "thread.unpinned":
      return { ...thread, pinnedAt: null, pinOrderKey: null }
    case "thread.pin-reordered":
      return { ...thread, pinOrderKey: event.payload.orderKey }
    case "thread.meta-updated": {
      const { threadId: _, regenerateTitle: _asked, previousTitle: _before, ...changes } = event.payload
      return { ...thread, ...changes }
    }
    case "thread.pull-request-linked": {
      const { link } = event.payload
      return withPullRequests(thread, [
        ...thread.pullRequests.filter((other) => !isSamePullRequest(other, link)),
        link
      ])
    }
    case "thread.pull-request-unlinked":
      return withPullRequests(
        thread,
        thread.pullRequests.filter((other) => !isSamePullRequest(other, event.payload))
      )
    case "thread.runtime-mode-set":
      return { ...thread, runtimeMode: event.payload.runtimeMode }
    case "thread.interaction-mode-set":
      return { ...thread, interactionMode: event.payload.interactionMode }
    case "thread.turn-start-requested": {
      const { modelSelection = thread.modelSelection, runtimeMode, interactionMode } = event.payload
      return { ...thread, modelSelection, runtimeMode, interactionMode }
    }
    case "thread.message-sent":
      return withMessage(thread, event.payload)
    case "thread.turn-interrupt-requested": {
      const { turnId, createdAt } = event.payload
      const turn = thread.latestTurn
      if (turnId === undefined || turn?.turnId !== turnId) return thread
      return {
        ...thread,
        latestTurn: {
          ...turn,
          state: "interrupted",
          startedAt: turn.startedAt ?? createdAt,
          completedAt: turn.completedAt ?? createdAt
        }
      }
    }
    case "thread.session-stop-requested":
      return thread.session === null
        ? thread
        : {
            ...thread,
            session: {
              ...thread.session,
              status: "stopped",
              activeTurnId: null,
              updatedAt: event.payload.createdAt
            }
          }
    case "thread.session-set": {
      const { session } = event.payload
      return { ...thread, session, latestTurn: turnAfterSession(thread.latestTurn, session) }
    }
    case "thread.proposed-plan-upserted":
      return { ...thread, proposedPlans: upsert(thread.proposedPlans, event.payload.proposedPlan) }
    case "thread.turn-diff-completed":
      return withCheckpoint(thread, event.payload)
    case "thread.reverted":
      return reverted(thread, event.payload.turnCount)
    case "thread.activity-appended":
      return { ...thread, activities: withActivity(thread.activities, event.payload.activity) }
    default:
      // The others only ask for something. What comes of it has events of its own.
      return thread
  }
}

/** A thread after one more of its events; undefined while it does not exist, and once it is deleted. */
export const projectThread = (
  thread: OrchestrationThread | undefined,
  event: OrchestrationEvent
): OrchestrationThread | undefined => {
  if (event.type === "thread.created") return created(event.payload)
  if (event.type === "thread.deleted" || thread === undefined) return undefined
  const next = changed(thread, event)
  if (next === thread) return thread
  // A message has a time of its own, which is not the thread's.
  const updatedAt =
    "updatedAt" in event.payload && event.type !== "thread.message-sent"
      ? event.payload.updatedAt
      : event.occurredAt
  return { ...next, updatedAt }
}

import type {
  ThreadCreatedPayload,
  ThreadMessageSentPayload
} from "@quarnix/contracts/orchestration/eventPayloads"
import type { ThreadPullRequestLink } from "@quarnix/contracts/orchestration/linkedPullRequests"
import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type {
  OrchestrationCheckpointSummary,
  OrchestrationMessage,
  OrchestrationProposedPlan
} from "@quarnix/contracts/orchestration/threadContents"
import { compareText } from "@quarnix/shared/compareText"
import * as Struct from "effect/Struct"
import { threadPullRequestKeysEqual } from "../pullRequests/pullRequestKeys.ts"
import {
  turnAfterCheckpoint,
  turnAfterInterrupt,
  turnAfterMessage,
  turnAfterSession,
  turnOfCheckpoint
} from "./latestTurn.ts"
import { retainMessagesAfterRevert } from "./messagesAfterRevert.ts"
import { withActivity } from "./threadActivities.ts"

type ThreadDetailChange =
  | { readonly kind: "unchanged" }
  | { readonly kind: "updated"; readonly thread: OrchestrationThread }
  | { readonly kind: "deleted" }

const UNCHANGED: ThreadDetailChange = { kind: "unchanged" }

const updated = (
  thread: OrchestrationThread,
  updatedAt: string,
  changes: Partial<OrchestrationThread>
): ThreadDetailChange => ({ kind: "updated", thread: { ...thread, ...changes, updatedAt } })

/**
 * Folds one event of a thread into what is held of it. Whatever an event does not touch stays the same object: a
 * screen that shows a hundred messages draws one while it grows.
 *
 * The caller has to make sure that the event belongs to this thread, and that none is applied twice.
 */
export const applyThreadDetailEvent = (
  thread: OrchestrationThread,
  event: OrchestrationEvent
): ThreadDetailChange => {
  switch (event.type) {
    case "thread.created":
      return { kind: "updated", thread: newThread(event.payload) }
    case "thread.deleted":
      return { kind: "deleted" }
    case "thread.archived": {
      const { archivedAt, updatedAt } = event.payload
      return updated(thread, updatedAt, { archivedAt, titleRegeneration: null })
    }
    case "thread.unarchived":
      return updated(thread, event.payload.updatedAt, { archivedAt: null })
    case "thread.settled": {
      const { settledAt, updatedAt } = event.payload
      return updated(thread, updatedAt, {
        settledOverride: "settled",
        settledAt,
        unsettledAt: null,
        activeOrderKey: null
      })
    }
    case "thread.unsettled": {
      const { reason, updatedAt } = event.payload
      return updated(thread, updatedAt, {
        settledOverride: reason === "user" ? "active" : null,
        settledAt: null,
        unsettledAt: thread.settledOverride === "active" ? (thread.unsettledAt ?? null) : updatedAt
      })
    }
    case "thread.snoozed": {
      const { snoozedAt, snoozedUntil, updatedAt } = event.payload
      return updated(thread, updatedAt, { snoozedAt, snoozedUntil })
    }
    case "thread.unsnoozed":
      return updated(thread, event.payload.updatedAt, { snoozedAt: null, snoozedUntil: null })
    case "thread.pinned": {
      const { pinnedAt, pinOrderKey, updatedAt } = event.payload
      return updated(thread, updatedAt, { pinnedAt, ...(pinOrderKey !== undefined && { pinOrderKey }) })
    }
    case "thread.unpinned":
      return updated(thread, event.payload.updatedAt, { pinnedAt: null, pinOrderKey: null })
    case "thread.pin-reordered":
      return updated(thread, event.payload.updatedAt, { pinOrderKey: event.payload.orderKey })
    case "thread.meta-updated": {
      const changes = Struct.omit(event.payload, ["previousTitle", "regenerateTitle", "threadId"])
      return updated(thread, changes.updatedAt, changes)
    }
    case "thread.pull-request-linked": {
      const { link, updatedAt } = event.payload
      const others = thread.pullRequests.filter((other) => !threadPullRequestKeysEqual(other, link))
      return withPullRequests(thread, updatedAt, [...others, link])
    }
    case "thread.pull-request-unlinked": {
      const { payload } = event
      return withPullRequests(
        thread,
        payload.updatedAt,
        thread.pullRequests.filter((link) => !threadPullRequestKeysEqual(link, payload))
      )
    }
    case "thread.pull-request-synced": {
      const { payload } = event
      const { snapshot, stack, updatedAt } = payload
      const isSynced = (link: ThreadPullRequestLink) => threadPullRequestKeysEqual(link, payload)
      if (!thread.pullRequests.some(isSynced)) return UNCHANGED
      return withPullRequests(
        thread,
        updatedAt,
        thread.pullRequests.map((link) => (isSynced(link) ? { ...link, snapshot, stack } : link))
      )
    }
    case "thread.runtime-mode-set":
      return updated(thread, event.payload.updatedAt, { runtimeMode: event.payload.runtimeMode })
    case "thread.interaction-mode-set":
      return updated(thread, event.payload.updatedAt, { interactionMode: event.payload.interactionMode })
    case "thread.turn-start-requested": {
      const { interactionMode, modelSelection, runtimeMode } = event.payload
      return updated(thread, event.occurredAt, {
        runtimeMode,
        interactionMode,
        ...(modelSelection !== undefined && { modelSelection })
      })
    }
    case "thread.turn-interrupt-requested": {
      const latestTurn = turnAfterInterrupt(thread.latestTurn, event.payload)
      return latestTurn === thread.latestTurn ? UNCHANGED : updated(thread, event.occurredAt, { latestTurn })
    }
    case "thread.message-sent":
      return updated(thread, event.occurredAt, {
        messages: withMessage(thread.messages, event.payload),
        latestTurn: turnAfterMessage(thread, event.payload),
        checkpoints: withAnswer(thread.checkpoints, event.payload)
      })
    case "thread.session-set": {
      const { session } = event.payload
      return updated(thread, event.occurredAt, {
        session,
        latestTurn: turnAfterSession(thread.latestTurn, session)
      })
    }
    case "thread.session-stop-requested":
      return thread.session === null
        ? UNCHANGED
        : updated(thread, event.occurredAt, {
            session: {
              ...thread.session,
              status: "stopped",
              activeTurnId: null,
              updatedAt: event.payload.createdAt
            }
          })
    case "thread.proposed-plan-upserted": {
      const { proposedPlan } = event.payload
      const others = thread.proposedPlans.filter(({ id }) => id !== proposedPlan.id)
      return updated(thread, event.occurredAt, {
        proposedPlans: [...others, proposedPlan].toSorted(byPlanAge)
      })
    }
    case "thread.turn-diff-completed": {
      const checkpoint = Struct.omit(event.payload, ["threadId"])
      const known = thread.checkpoints.some(
        ({ status, turnId }) => turnId === checkpoint.turnId && status !== "missing"
      )
      if (known && checkpoint.status === "missing") return UNCHANGED
      const others = thread.checkpoints.filter(({ turnId }) => turnId !== checkpoint.turnId)
      return updated(thread, event.occurredAt, {
        checkpoints: [...others, checkpoint].toSorted(byTurnCount),
        latestTurn: turnAfterCheckpoint(thread, event.payload)
      })
    }
    case "thread.reverted":
      return updated(thread, event.occurredAt, backAt(thread, event.payload.turnCount))
    case "thread.activity-appended":
      return updated(thread, event.occurredAt, {
        activities: withActivity(thread.activities, event.payload.activity)
      })
    default:
      // Events of projects, and requests whose effect arrives as an event of its own.
      return UNCHANGED
  }
}

const newThread = ({ threadId, ...given }: ThreadCreatedPayload): OrchestrationThread => ({
  ...given,
  id: threadId,
  branchPullRequest: null,
  pullRequests: [],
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
})

/** The thread stays bound to a pull request only as long as it is linked to it. */
const withPullRequests = (
  thread: OrchestrationThread,
  updatedAt: string,
  pullRequests: ReadonlyArray<ThreadPullRequestLink>
) => {
  const bound = thread.linkedPullRequest ?? null
  const isLinked = pullRequests.some(({ source, url }) => source !== "stack-dismissed" && url === bound?.url)
  return updated(thread, updatedAt, { pullRequests, linkedPullRequest: isLinked ? bound : null })
}

const withMessage = (
  messages: ReadonlyArray<OrchestrationMessage>,
  sent: ThreadMessageSentPayload
): ReadonlyArray<OrchestrationMessage> => {
  const { attachments, createdAt, messageId, role, streaming, text, turnId, updatedAt, veskora } = sent
  const extras = {
    ...(attachments !== undefined && { attachments }),
    ...(veskora !== undefined && { veskora })
  }
  // The message that grows is nearly always the last one.
  const index = messages.findLastIndex(({ id }) => id === messageId)
  const held = messages[index]
  if (held === undefined) {
    return [...messages, { id: messageId, role, text, turnId, streaming, createdAt, updatedAt, ...extras }]
  }
  return messages.with(index, {
    ...held,
    ...extras,
    turnId,
    streaming,
    // A message that ends without a text was sent whole before.
    text: streaming ? held.text + text : text || held.text,
    updatedAt: streaming ? held.updatedAt : updatedAt
  })
}

/** A turn's checkpoint belongs to the last of its answers. */
const withAnswer = (
  checkpoints: ReadonlyArray<OrchestrationCheckpointSummary>,
  { messageId, role, turnId }: ThreadMessageSentPayload
): ReadonlyArray<OrchestrationCheckpointSummary> => {
  const isStale = (checkpoint: OrchestrationCheckpointSummary) =>
    checkpoint.turnId === turnId && checkpoint.assistantMessageId !== messageId
  if (role !== "assistant" || !checkpoints.some(isStale)) return checkpoints
  return checkpoints.map((checkpoint) =>
    isStale(checkpoint) ? { ...checkpoint, assistantMessageId: messageId } : checkpoint
  )
}

const byPlanAge = (a: OrchestrationProposedPlan, b: OrchestrationProposedPlan) =>
  compareText(a.createdAt, b.createdAt) || compareText(a.id, b.id)

const byTurnCount = (a: OrchestrationCheckpointSummary, b: OrchestrationCheckpointSummary) =>
  a.checkpointTurnCount - b.checkpointTurnCount

const backAt = (thread: OrchestrationThread, turnCount: number): Partial<OrchestrationThread> => {
  const checkpoints = thread.checkpoints
    .filter(({ checkpointTurnCount }) => checkpointTurnCount <= turnCount)
    .toSorted(byTurnCount)
  const keptTurns = new Set(checkpoints.map(({ turnId }) => turnId))
  const isKept = ({ turnId }: Pick<OrchestrationMessage, "turnId">) =>
    turnId === null || keptTurns.has(turnId)
  const last = checkpoints.at(-1)
  return {
    checkpoints,
    messages: retainMessagesAfterRevert(thread.messages, keptTurns, turnCount),
    proposedPlans: thread.proposedPlans.filter(isKept),
    activities: thread.activities.filter(isKept),
    latestTurn: last === undefined ? null : turnOfCheckpoint(last)
  }
}

import * as Schema from "effect/Schema"
import { ClientSurface } from "../clients.ts"
import { ApprovalRequestId, CommandId, EventId, ProjectId, ProviderItemId, ThreadId } from "../identifiers.ts"
import { quickToRead } from "../quickReading.ts"
import { IsoDateTime, NonNegativeInt, TrimmedNonEmptyString } from "../schema.ts"
import * as Payloads from "./eventPayloads.ts"
import { CorrelationId } from "./turnInputs.ts"

export const OrchestrationAggregateKind = Schema.Literals(["project", "thread"])
export type OrchestrationAggregateKind = typeof OrchestrationAggregateKind.Type

export const OrchestrationActorKind = Schema.Literals(["client", "server", "provider"])
export type OrchestrationActorKind = typeof OrchestrationActorKind.Type

/** The client from which a command came. */
export const OrchestrationClientOrigin = Schema.Struct({
  surface: Schema.optionalKey(ClientSurface),
  appVersion: Schema.optionalKey(TrimmedNonEmptyString)
})
export type OrchestrationClientOrigin = typeof OrchestrationClientOrigin.Type

export const OrchestrationEventMetadata = Schema.Struct({
  /** The agent's own names for the turn and the item. */
  providerTurnId: Schema.optionalKey(TrimmedNonEmptyString),
  providerItemId: Schema.optionalKey(ProviderItemId),
  adapterKey: Schema.optionalKey(TrimmedNonEmptyString),
  requestId: Schema.optionalKey(ApprovalRequestId),
  ingestedAt: Schema.optionalKey(IsoDateTime),
  historyImport: Schema.optionalKey(Schema.Boolean),
  origin: Schema.optionalKey(OrchestrationClientOrigin)
})
export type OrchestrationEventMetadata = typeof OrchestrationEventMetadata.Type

export const OrchestrationEventType = Schema.Literals([
  "project.created",
  "project.meta-updated",
  "project.deleted",
  "thread.created",
  "thread.deleted",
  "thread.archived",
  "thread.unarchived",
  "thread.settled",
  "thread.unsettled",
  "thread.snoozed",
  "thread.unsnoozed",
  "thread.pinned",
  "thread.unpinned",
  "thread.pin-reordered",
  "thread.meta-updated",
  "thread.pull-request-linked",
  "thread.pull-request-unlinked",
  "thread.pull-request-synced",
  "thread.runtime-mode-set",
  "thread.interaction-mode-set",
  "thread.message-sent",
  "thread.turn-start-requested",
  "thread.turn-interrupt-requested",
  "thread.approval-response-requested",
  "thread.user-input-response-requested",
  "thread.checkpoint-revert-requested",
  "thread.reverted",
  "thread.session-stop-requested",
  "thread.session-set",
  "thread.proposed-plan-upserted",
  "thread.turn-diff-completed",
  "thread.activity-appended"
])
export type OrchestrationEventType = typeof OrchestrationEventType.Type

const Envelope = {
  /** The place among all events of the computer. Apply events in this order, and none twice. */
  sequence: NonNegativeInt,
  eventId: EventId,
  aggregateKind: OrchestrationAggregateKind,
  aggregateId: Schema.Union([ProjectId, ThreadId]),
  occurredAt: IsoDateTime,
  commandId: Schema.NullOr(CommandId),
  causationEventId: Schema.NullOr(EventId),
  correlationId: Schema.NullOr(CorrelationId),
  metadata: OrchestrationEventMetadata
}

const event = <const Type extends OrchestrationEventType, Payload extends Schema.Constraint>(
  type: Type,
  payload: Payload
) => quickToRead(Schema.Struct({ ...Envelope, type: Schema.Literal(type), payload }))

/** A change of a project or a thread. */
export const OrchestrationEvent = Schema.Union([
  event("project.created", Payloads.ProjectCreatedPayload),
  event("project.meta-updated", Payloads.ProjectMetaUpdatedPayload),
  event("project.deleted", Payloads.ProjectDeletedPayload),
  event("thread.created", Payloads.ThreadCreatedPayload),
  event("thread.deleted", Payloads.ThreadDeletedPayload),
  event("thread.archived", Payloads.ThreadArchivedPayload),
  event("thread.unarchived", Payloads.ThreadUnarchivedPayload),
  event("thread.settled", Payloads.ThreadSettledPayload),
  event("thread.unsettled", Payloads.ThreadUnsettledPayload),
  event("thread.snoozed", Payloads.ThreadSnoozedPayload),
  event("thread.unsnoozed", Payloads.ThreadUnsnoozedPayload),
  event("thread.pinned", Payloads.ThreadPinnedPayload),
  event("thread.unpinned", Payloads.ThreadUnpinnedPayload),
  event("thread.pin-reordered", Payloads.ThreadPinReorderedPayload),
  event("thread.meta-updated", Payloads.ThreadMetaUpdatedPayload),
  event("thread.pull-request-linked", Payloads.ThreadPullRequestLinkedPayload),
  event("thread.pull-request-unlinked", Payloads.ThreadPullRequestUnlinkedPayload),
  event("thread.pull-request-synced", Payloads.ThreadPullRequestSyncedPayload),
  event("thread.runtime-mode-set", Payloads.ThreadRuntimeModeSetPayload),
  event("thread.interaction-mode-set", Payloads.ThreadInteractionModeSetPayload),
  event("thread.message-sent", Payloads.ThreadMessageSentPayload),
  event("thread.turn-start-requested", Payloads.ThreadTurnStartRequestedPayload),
  event("thread.turn-interrupt-requested", Payloads.ThreadTurnInterruptRequestedPayload),
  event("thread.approval-response-requested", Payloads.ThreadApprovalResponseRequestedPayload),
  event("thread.user-input-response-requested", Payloads.ThreadUserInputResponseRequestedPayload),
  event("thread.checkpoint-revert-requested", Payloads.ThreadCheckpointRevertRequestedPayload),
  event("thread.reverted", Payloads.ThreadRevertedPayload),
  event("thread.session-stop-requested", Payloads.ThreadSessionStopRequestedPayload),
  event("thread.session-set", Payloads.ThreadSessionSetPayload),
  event("thread.proposed-plan-upserted", Payloads.ThreadProposedPlanUpsertedPayload),
  event("thread.turn-diff-completed", Payloads.ThreadTurnDiffCompletedPayload),
  event("thread.activity-appended", Payloads.ThreadActivityAppendedPayload)
])
export type OrchestrationEvent = typeof OrchestrationEvent.Type

import * as Schema from "effect/Schema"
import { CheckpointRef, CommandId, EventId, MessageId, ThreadId, TurnId } from "../identifiers.ts"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import {
  ForwardCompatibleOptional,
  IsoDateTime,
  NonNegativeInt,
  TrimmedNonEmptyString,
  withDefault
} from "../schema.ts"
import { VeskoraMessageMeta } from "./messageMeta.ts"
import { ChatAttachment, DEFAULT_RUNTIME_MODE, RuntimeMode } from "./turnInputs.ts"

export const OrchestrationMessageRole = Schema.Literals(["user", "assistant", "system"])
export type OrchestrationMessageRole = typeof OrchestrationMessageRole.Type

export const OrchestrationMessage = Schema.Struct({
  id: MessageId,
  role: OrchestrationMessageRole,
  /** Grows while `streaming` is true. */
  text: Schema.String,
  attachments: Schema.optionalKey(Schema.Array(ChatAttachment)),
  turnId: Schema.NullOr(TurnId),
  streaming: Schema.Boolean,
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime,
  veskora: ForwardCompatibleOptional(VeskoraMessageMeta)
})
export type OrchestrationMessage = typeof OrchestrationMessage.Type

export const OrchestrationProposedPlanId = TrimmedNonEmptyString
export type OrchestrationProposedPlanId = typeof OrchestrationProposedPlanId.Type

/** Marks a turn that carries out a plan of this or another thread. */
export const OrchestrationProposedPlanRef = Schema.Struct({
  threadId: ThreadId,
  planId: OrchestrationProposedPlanId
})
export type OrchestrationProposedPlanRef = typeof OrchestrationProposedPlanRef.Type

export const OrchestrationProposedPlan = Schema.Struct({
  id: OrchestrationProposedPlanId,
  turnId: Schema.NullOr(TurnId),
  planMarkdown: TrimmedNonEmptyString,
  implementedAt: withDefault(Schema.NullOr(IsoDateTime), null),
  implementationThreadId: withDefault(Schema.NullOr(ThreadId), null),
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime
})
export type OrchestrationProposedPlan = typeof OrchestrationProposedPlan.Type

export const OrchestrationSessionStatus = Schema.Literals([
  "idle",
  "starting",
  "running",
  "ready",
  "interrupted",
  "stopped",
  "error"
])
export type OrchestrationSessionStatus = typeof OrchestrationSessionStatus.Type

/** The agent's session that serves a thread. */
export const OrchestrationSession = Schema.Struct({
  threadId: ThreadId,
  status: OrchestrationSessionStatus,
  providerName: Schema.NullOr(TrimmedNonEmptyString),
  providerInstanceId: Schema.optionalKey(ProviderInstanceId),
  runtimeMode: withDefault(RuntimeMode, DEFAULT_RUNTIME_MODE),
  activeTurnId: Schema.NullOr(TurnId),
  lastError: Schema.NullOr(TrimmedNonEmptyString),
  updatedAt: IsoDateTime
})
export type OrchestrationSession = typeof OrchestrationSession.Type

export const OrchestrationCheckpointFile = Schema.Struct({
  path: TrimmedNonEmptyString,
  kind: TrimmedNonEmptyString,
  additions: NonNegativeInt,
  deletions: NonNegativeInt
})
export type OrchestrationCheckpointFile = typeof OrchestrationCheckpointFile.Type

export const OrchestrationCheckpointStatus = Schema.Literals(["ready", "missing", "error"])
export type OrchestrationCheckpointStatus = typeof OrchestrationCheckpointStatus.Type

/** The state of the workspace at the end of a turn. */
export const OrchestrationCheckpointSummary = Schema.Struct({
  turnId: TurnId,
  /** The address of the checkpoint within its thread. */
  checkpointTurnCount: NonNegativeInt,
  checkpointRef: CheckpointRef,
  status: OrchestrationCheckpointStatus,
  files: Schema.Array(OrchestrationCheckpointFile),
  assistantMessageId: Schema.NullOr(MessageId),
  completedAt: IsoDateTime
})
export type OrchestrationCheckpointSummary = typeof OrchestrationCheckpointSummary.Type

export const OrchestrationThreadActivityTone = Schema.Literals(["info", "tool", "approval", "error"])
export type OrchestrationThreadActivityTone = typeof OrchestrationThreadActivityTone.Type

/** An entry of a thread's log: a tool at work, an approval asked for, a question, an error, a notice. */
export const OrchestrationThreadActivity = Schema.Struct({
  id: EventId,
  tone: OrchestrationThreadActivityTone,
  /** A dotted name. Newer computers write kinds that this program does not know. */
  kind: TrimmedNonEmptyString,
  summary: TrimmedNonEmptyString,
  payload: Schema.Unknown,
  turnId: Schema.NullOr(TurnId),
  sequence: Schema.optionalKey(NonNegativeInt),
  createdAt: IsoDateTime
})
export type OrchestrationThreadActivity = typeof OrchestrationThreadActivity.Type

export const OrchestrationLatestTurn = Schema.Struct({
  turnId: TurnId,
  state: Schema.Literals(["running", "interrupted", "completed", "error"]),
  requestedAt: IsoDateTime,
  startedAt: Schema.NullOr(IsoDateTime),
  completedAt: Schema.NullOr(IsoDateTime),
  assistantMessageId: Schema.NullOr(MessageId),
  sourceProposedPlan: Schema.optionalKey(OrchestrationProposedPlanRef)
})
export type OrchestrationLatestTurn = typeof OrchestrationLatestTurn.Type

/** A new title is being written, for the command `requestId`. */
export const ThreadTitleRegeneration = Schema.Struct({ requestId: CommandId, startedAt: IsoDateTime })
export type ThreadTitleRegeneration = typeof ThreadTitleRegeneration.Type

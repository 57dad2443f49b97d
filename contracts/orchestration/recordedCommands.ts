import * as Schema from "effect/Schema"
import { CheckpointRef, CommandId, MessageId, ProjectId, TurnId } from "../identifiers.ts"
import { IsoDateTime, NonNegativeInt, TrimmedNonEmptyString, withDefault } from "../schema.ts"
import {
  ThreadLinkedPullRequest,
  ThreadPullRequestKey,
  ThreadPullRequestSnapshot,
  ThreadPullRequestStack
} from "./linkedPullRequests.ts"
import {
  agentCommands,
  arrangementCommands,
  threadCommand,
  turnStartCommand
} from "./orchestrationCommands.ts"
import {
  OrchestrationCheckpointFile,
  OrchestrationCheckpointStatus,
  OrchestrationProposedPlan,
  OrchestrationSession,
  OrchestrationThreadActivity
} from "./threadContents.ts"
import {
  ChatAttachment,
  DEFAULT_PROVIDER_INTERACTION_MODE,
  DEFAULT_RUNTIME_MODE,
  ProviderInteractionMode,
  RuntimeMode
} from "./turnInputs.ts"

/** A turn as the computer records it: its images have been stored, so none brings its own bytes. */
export const ThreadTurnStartCommand = turnStartCommand(
  ChatAttachment,
  withDefault(RuntimeMode, DEFAULT_RUNTIME_MODE),
  withDefault(ProviderInteractionMode, DEFAULT_PROVIDER_INTERACTION_MODE)
)
export type ThreadTurnStartCommand = typeof ThreadTurnStartCommand.Type

/** The computer's own work. No client may send these. */
const internalCommands = [
  threadCommand("thread.auto-settle", { snapshotSequence: NonNegativeInt, settledAt: IsoDateTime }),
  threadCommand("thread.pull-request.sync", {
    projectId: ProjectId,
    snapshotSequence: NonNegativeInt,
    /** The thread as it was when the pull request was looked up. */
    expected: Schema.Struct({
      workspaceRoot: TrimmedNonEmptyString,
      branch: Schema.NullOr(TrimmedNonEmptyString),
      worktreePath: Schema.NullOr(TrimmedNonEmptyString),
      linkedPullRequest: Schema.NullOr(ThreadLinkedPullRequest),
      branchPullRequest: Schema.NullOr(ThreadLinkedPullRequest)
    }),
    branchPullRequest: Schema.NullOr(ThreadLinkedPullRequest),
    linkedPullRequest: Schema.optionalKey(ThreadLinkedPullRequest)
  }),
  threadCommand("thread.pull-request-link.sync", {
    ...ThreadPullRequestKey.fields,
    snapshot: ThreadPullRequestSnapshot,
    stack: Schema.NullOr(ThreadPullRequestStack)
  }),
  threadCommand("thread.session.set", { session: OrchestrationSession, createdAt: IsoDateTime }),
  threadCommand("thread.message.assistant.delta", {
    messageId: MessageId,
    delta: Schema.String,
    turnId: Schema.optionalKey(TurnId),
    createdAt: IsoDateTime
  }),
  threadCommand("thread.message.assistant.complete", {
    messageId: MessageId,
    turnId: Schema.optionalKey(TurnId),
    createdAt: IsoDateTime
  }),
  threadCommand("thread.history.import", {
    messages: Schema.Array(
      Schema.Struct({
        messageId: MessageId,
        role: Schema.Literals(["user", "assistant"]),
        text: Schema.String,
        createdAt: IsoDateTime
      })
    ).check(Schema.isMinLength(1))
  }),
  threadCommand("thread.proposed-plan.upsert", {
    proposedPlan: OrchestrationProposedPlan,
    createdAt: IsoDateTime
  }),
  threadCommand("thread.turn.diff.complete", {
    turnId: TurnId,
    completedAt: IsoDateTime,
    checkpointRef: CheckpointRef,
    status: OrchestrationCheckpointStatus,
    files: Schema.Array(OrchestrationCheckpointFile),
    assistantMessageId: Schema.optionalKey(MessageId),
    checkpointTurnCount: NonNegativeInt,
    createdAt: IsoDateTime
  }),
  threadCommand("thread.activity.append", { activity: OrchestrationThreadActivity, createdAt: IsoDateTime }),
  threadCommand("thread.revert.complete", { turnCount: NonNegativeInt, createdAt: IsoDateTime }),
  /** Without a title, the old one stays. */
  threadCommand("thread.title.regeneration.complete", {
    requestId: CommandId,
    title: Schema.optionalKey(TrimmedNonEmptyString)
  })
] as const

/** Every command that a computer records. */
export const OrchestrationCommand = Schema.Union([
  ...arrangementCommands,
  ThreadTurnStartCommand,
  ...agentCommands,
  ...internalCommands
])
export type OrchestrationCommand = typeof OrchestrationCommand.Type

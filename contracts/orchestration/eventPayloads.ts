import * as Schema from "effect/Schema"
import { RepositoryIdentity, ThreadEnvMode } from "../environment/environmentDescriptor.ts"
import { ApprovalRequestId, MessageId, ProjectId, ThreadId, TurnId } from "../identifiers.ts"
import {
  ForwardCompatibleOptional,
  IsoDateTime,
  NonNegativeInt,
  TrimmedNonEmptyString,
  withDefault
} from "../schema.ts"
import {
  ThreadLinkedPullRequest,
  ThreadPullRequestKey,
  ThreadPullRequestLink,
  ThreadPullRequestSnapshot,
  ThreadPullRequestStack
} from "./linkedPullRequests.ts"
import { VeskoraMessageMeta } from "./messageMeta.ts"
import { ProjectFaviconPath, ProjectIconOverride, ProjectScript } from "./projects.ts"
import {
  OrchestrationCheckpointSummary,
  OrchestrationMessageRole,
  OrchestrationProposedPlan,
  OrchestrationProposedPlanRef,
  OrchestrationSession,
  OrchestrationThreadActivity,
  ThreadTitleRegeneration
} from "./threadContents.ts"
import {
  ChatAttachment,
  DEFAULT_PROVIDER_INTERACTION_MODE,
  DEFAULT_RUNTIME_MODE,
  ModelSelection,
  ProviderApprovalDecision,
  ProviderInteractionMode,
  ProviderUserInputAnswers,
  RuntimeMode,
  UserInputAttachments
} from "./turnInputs.ts"

// In a payload that changes a record, an absent field stays as it was, and null clears it.

export const ProjectCreatedPayload = Schema.Struct({
  projectId: ProjectId,
  title: TrimmedNonEmptyString,
  workspaceRoot: TrimmedNonEmptyString,
  repositoryIdentity: Schema.optionalKey(Schema.NullOr(RepositoryIdentity)),
  defaultModelSelection: Schema.NullOr(ModelSelection),
  faviconPath: Schema.optionalKey(Schema.NullOr(ProjectFaviconPath)),
  projectIcon: Schema.optionalKey(Schema.NullOr(ProjectIconOverride)),
  scripts: Schema.Array(ProjectScript),
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime
})
export type ProjectCreatedPayload = typeof ProjectCreatedPayload.Type

export const ProjectMetaUpdatedPayload = Schema.Struct({
  projectId: ProjectId,
  title: Schema.optionalKey(TrimmedNonEmptyString),
  workspaceRoot: Schema.optionalKey(TrimmedNonEmptyString),
  repositoryIdentity: Schema.optionalKey(Schema.NullOr(RepositoryIdentity)),
  defaultModelSelection: Schema.optionalKey(Schema.NullOr(ModelSelection)),
  defaultThreadEnvMode: Schema.optionalKey(Schema.NullOr(ThreadEnvMode)),
  autoPull: Schema.optionalKey(Schema.Boolean),
  faviconPath: Schema.optionalKey(Schema.NullOr(ProjectFaviconPath)),
  projectIcon: Schema.optionalKey(Schema.NullOr(ProjectIconOverride)),
  scripts: Schema.optionalKey(Schema.Array(ProjectScript)),
  updatedAt: IsoDateTime
})
export type ProjectMetaUpdatedPayload = typeof ProjectMetaUpdatedPayload.Type

export const ProjectDeletedPayload = Schema.Struct({ projectId: ProjectId, deletedAt: IsoDateTime })
export type ProjectDeletedPayload = typeof ProjectDeletedPayload.Type

export const ThreadCreatedPayload = Schema.Struct({
  threadId: ThreadId,
  projectId: ProjectId,
  title: TrimmedNonEmptyString,
  modelSelection: ModelSelection,
  runtimeMode: withDefault(RuntimeMode, DEFAULT_RUNTIME_MODE),
  interactionMode: withDefault(ProviderInteractionMode, DEFAULT_PROVIDER_INTERACTION_MODE),
  branch: Schema.NullOr(TrimmedNonEmptyString),
  worktreePath: Schema.NullOr(TrimmedNonEmptyString),
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime
})
export type ThreadCreatedPayload = typeof ThreadCreatedPayload.Type

export const ThreadDeletedPayload = Schema.Struct({ threadId: ThreadId, deletedAt: IsoDateTime })
export type ThreadDeletedPayload = typeof ThreadDeletedPayload.Type

export const ThreadArchivedPayload = Schema.Struct({
  threadId: ThreadId,
  archivedAt: IsoDateTime,
  updatedAt: IsoDateTime
})
export type ThreadArchivedPayload = typeof ThreadArchivedPayload.Type

export const ThreadUnarchivedPayload = Schema.Struct({ threadId: ThreadId, updatedAt: IsoDateTime })
export type ThreadUnarchivedPayload = typeof ThreadUnarchivedPayload.Type

export const ThreadSettledPayload = Schema.Struct({
  threadId: ThreadId,
  settledAt: IsoDateTime,
  updatedAt: IsoDateTime
})
export type ThreadSettledPayload = typeof ThreadSettledPayload.Type

/** Who brought the thread back: the user, or the agent's work in it. */
const WakeReason = Schema.Literals(["user", "activity"])

export const ThreadUnsettledPayload = Schema.Struct({
  threadId: ThreadId,
  reason: WakeReason,
  updatedAt: IsoDateTime
})
export type ThreadUnsettledPayload = typeof ThreadUnsettledPayload.Type

export const ThreadSnoozedPayload = Schema.Struct({
  threadId: ThreadId,
  snoozedUntil: IsoDateTime,
  snoozedAt: IsoDateTime,
  updatedAt: IsoDateTime
})
export type ThreadSnoozedPayload = typeof ThreadSnoozedPayload.Type

export const ThreadUnsnoozedPayload = Schema.Struct({
  threadId: ThreadId,
  reason: WakeReason,
  updatedAt: IsoDateTime
})
export type ThreadUnsnoozedPayload = typeof ThreadUnsnoozedPayload.Type

export const ThreadPinnedPayload = Schema.Struct({
  threadId: ThreadId,
  pinnedAt: IsoDateTime,
  pinOrderKey: Schema.optionalKey(TrimmedNonEmptyString),
  updatedAt: IsoDateTime
})
export type ThreadPinnedPayload = typeof ThreadPinnedPayload.Type

/** Clears the thread's `pinnedAt`, and its `pinOrderKey` with it. */
export const ThreadUnpinnedPayload = Schema.Struct({ threadId: ThreadId, updatedAt: IsoDateTime })
export type ThreadUnpinnedPayload = typeof ThreadUnpinnedPayload.Type

/** `orderKey` is the thread's new `pinOrderKey`. */
export const ThreadPinReorderedPayload = Schema.Struct({
  threadId: ThreadId,
  orderKey: TrimmedNonEmptyString,
  updatedAt: IsoDateTime
})
export type ThreadPinReorderedPayload = typeof ThreadPinReorderedPayload.Type

export const ThreadMetaUpdatedPayload = Schema.Struct({
  threadId: ThreadId,
  activeOrderKey: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  title: Schema.optionalKey(TrimmedNonEmptyString),
  regenerateTitle: Schema.optionalKey(Schema.Literal(true)),
  previousTitle: Schema.optionalKey(TrimmedNonEmptyString),
  titleRegeneration: Schema.optionalKey(Schema.NullOr(ThreadTitleRegeneration)),
  modelSelection: Schema.optionalKey(ModelSelection),
  branch: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  worktreePath: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  linkedPullRequest: Schema.optionalKey(Schema.NullOr(ThreadLinkedPullRequest)),
  branchPullRequest: Schema.optionalKey(Schema.NullOr(ThreadLinkedPullRequest)),
  updatedAt: IsoDateTime
})
export type ThreadMetaUpdatedPayload = typeof ThreadMetaUpdatedPayload.Type

/** Replaces the link with the same key, if there is one. */
export const ThreadPullRequestLinkedPayload = Schema.Struct({
  threadId: ThreadId,
  link: ThreadPullRequestLink,
  updatedAt: IsoDateTime
})
export type ThreadPullRequestLinkedPayload = typeof ThreadPullRequestLinkedPayload.Type

export const ThreadPullRequestUnlinkedPayload = Schema.Struct({
  threadId: ThreadId,
  ...ThreadPullRequestKey.fields,
  updatedAt: IsoDateTime
})
export type ThreadPullRequestUnlinkedPayload = typeof ThreadPullRequestUnlinkedPayload.Type

export const ThreadPullRequestSyncedPayload = Schema.Struct({
  threadId: ThreadId,
  ...ThreadPullRequestKey.fields,
  snapshot: ThreadPullRequestSnapshot,
  stack: Schema.NullOr(ThreadPullRequestStack),
  updatedAt: IsoDateTime
})
export type ThreadPullRequestSyncedPayload = typeof ThreadPullRequestSyncedPayload.Type

export const ThreadRuntimeModeSetPayload = Schema.Struct({
  threadId: ThreadId,
  runtimeMode: RuntimeMode,
  updatedAt: IsoDateTime
})
export type ThreadRuntimeModeSetPayload = typeof ThreadRuntimeModeSetPayload.Type

export const ThreadInteractionModeSetPayload = Schema.Struct({
  threadId: ThreadId,
  interactionMode: withDefault(ProviderInteractionMode, DEFAULT_PROVIDER_INTERACTION_MODE),
  updatedAt: IsoDateTime
})
export type ThreadInteractionModeSetPayload = typeof ThreadInteractionModeSetPayload.Type

/**
 * A message was added, or grew. While `streaming` is true, `text` holds only what is new since the message's last
 * event. The event that ends the message holds the whole text, or nothing where the text already sent stands.
 */
export const ThreadMessageSentPayload = Schema.Struct({
  threadId: ThreadId,
  messageId: MessageId,
  role: OrchestrationMessageRole,
  text: Schema.String,
  attachments: Schema.optionalKey(Schema.Array(ChatAttachment)),
  turnId: Schema.NullOr(TurnId),
  streaming: Schema.Boolean,
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime,
  veskora: ForwardCompatibleOptional(VeskoraMessageMeta)
})
export type ThreadMessageSentPayload = typeof ThreadMessageSentPayload.Type

export const ThreadTurnStartRequestedPayload = Schema.Struct({
  threadId: ThreadId,
  /** The user's message that starts the turn. */
  messageId: MessageId,
  modelSelection: Schema.optionalKey(ModelSelection),
  titleSeed: Schema.optionalKey(TrimmedNonEmptyString),
  runtimeMode: withDefault(RuntimeMode, DEFAULT_RUNTIME_MODE),
  interactionMode: withDefault(ProviderInteractionMode, DEFAULT_PROVIDER_INTERACTION_MODE),
  sourceProposedPlan: Schema.optionalKey(OrchestrationProposedPlanRef),
  createdAt: IsoDateTime
})
export type ThreadTurnStartRequestedPayload = typeof ThreadTurnStartRequestedPayload.Type

export const ThreadTurnInterruptRequestedPayload = Schema.Struct({
  threadId: ThreadId,
  turnId: Schema.optionalKey(TurnId),
  createdAt: IsoDateTime
})
export type ThreadTurnInterruptRequestedPayload = typeof ThreadTurnInterruptRequestedPayload.Type

export const ThreadApprovalResponseRequestedPayload = Schema.Struct({
  threadId: ThreadId,
  requestId: ApprovalRequestId,
  decision: ProviderApprovalDecision,
  createdAt: IsoDateTime
})
export type ThreadApprovalResponseRequestedPayload = typeof ThreadApprovalResponseRequestedPayload.Type

export const ThreadUserInputResponseRequestedPayload = Schema.Struct({
  threadId: ThreadId,
  requestId: ApprovalRequestId,
  answers: ProviderUserInputAnswers,
  attachmentsByQuestionId: Schema.optionalKey(UserInputAttachments),
  createdAt: IsoDateTime
})
export type ThreadUserInputResponseRequestedPayload = typeof ThreadUserInputResponseRequestedPayload.Type

export const ThreadCheckpointRevertRequestedPayload = Schema.Struct({
  threadId: ThreadId,
  turnCount: NonNegativeInt,
  createdAt: IsoDateTime
})
export type ThreadCheckpointRevertRequestedPayload = typeof ThreadCheckpointRevertRequestedPayload.Type

/** The thread is back at the checkpoint with this `checkpointTurnCount`: what belongs to later turns is gone. */
export const ThreadRevertedPayload = Schema.Struct({ threadId: ThreadId, turnCount: NonNegativeInt })
export type ThreadRevertedPayload = typeof ThreadRevertedPayload.Type

export const ThreadSessionStopRequestedPayload = Schema.Struct({ threadId: ThreadId, createdAt: IsoDateTime })
export type ThreadSessionStopRequestedPayload = typeof ThreadSessionStopRequestedPayload.Type

export const ThreadSessionSetPayload = Schema.Struct({ threadId: ThreadId, session: OrchestrationSession })
export type ThreadSessionSetPayload = typeof ThreadSessionSetPayload.Type

export const ThreadProposedPlanUpsertedPayload = Schema.Struct({
  threadId: ThreadId,
  proposedPlan: OrchestrationProposedPlan
})
export type ThreadProposedPlanUpsertedPayload = typeof ThreadProposedPlanUpsertedPayload.Type

/** The checkpoint of a turn is ready. A thread holds at most one per turn. */
export const ThreadTurnDiffCompletedPayload = Schema.Struct({
  threadId: ThreadId,
  ...OrchestrationCheckpointSummary.fields
})
export type ThreadTurnDiffCompletedPayload = typeof ThreadTurnDiffCompletedPayload.Type

/** Replaces the activity with the same id, if there is one. */
export const ThreadActivityAppendedPayload = Schema.Struct({
  threadId: ThreadId,
  activity: OrchestrationThreadActivity
})
export type ThreadActivityAppendedPayload = typeof ThreadActivityAppendedPayload.Type

import * as Schema from "effect/Schema"
import { ThreadEnvMode } from "../environment/environmentDescriptor.ts"
import { ApprovalRequestId, CommandId, MessageId, ProjectId, ThreadId, TurnId } from "../identifiers.ts"
import { IsoDateTime, NonNegativeInt, TrimmedNonEmptyString, withDefault } from "../schema.ts"
import {
  ThreadLinkedPullRequest,
  ThreadPullRequestKey,
  ThreadPullRequestLinkSource
} from "./linkedPullRequests.ts"
import { ProjectFaviconPath, ProjectIconOverride, ProjectScript } from "./projects.ts"
import { OrchestrationProposedPlanRef } from "./threadContents.ts"
import {
  ChatAttachment,
  DEFAULT_PROVIDER_INTERACTION_MODE,
  InlineChatImageAttachment,
  ModelSelection,
  ProviderApprovalDecision,
  ProviderInteractionMode,
  ProviderUserInputAnswers,
  RuntimeMode,
  UserInputAttachments
} from "./turnInputs.ts"

// In a command that changes a record, an absent field stays as it was, and null clears it.

const command = <const Type extends string, const Fields extends Schema.Struct.Fields>(
  type: Type,
  fields: Fields
) => Schema.Struct({ type: Schema.Literal(type), commandId: CommandId, ...fields })

export const threadCommand = <const Type extends string, const Fields extends Schema.Struct.Fields>(
  type: Type,
  fields: Fields
) => Schema.Struct({ type: Schema.Literal(type), commandId: CommandId, threadId: ThreadId, ...fields })

export const ProjectCreateCommand = command("project.create", {
  projectId: ProjectId,
  title: TrimmedNonEmptyString,
  workspaceRoot: TrimmedNonEmptyString,
  createWorkspaceRootIfMissing: Schema.optionalKey(Schema.Boolean),
  defaultModelSelection: Schema.optionalKey(Schema.NullOr(ModelSelection)),
  createdAt: IsoDateTime
})
export type ProjectCreateCommand = typeof ProjectCreateCommand.Type

const ThreadMetaUpdateCommand = threadCommand("thread.meta.update", {
  title: Schema.optionalKey(TrimmedNonEmptyString),
  /** Asks the computer to write a new title. */
  regenerateTitle: Schema.optionalKey(Schema.Literal(true)),
  modelSelection: Schema.optionalKey(ModelSelection),
  branch: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  expectedBranch: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  worktreePath: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
  linkedPullRequest: Schema.optionalKey(Schema.NullOr(ThreadLinkedPullRequest))
}).check(
  Schema.makeFilter(({ title, regenerateTitle }) =>
    title !== undefined && regenerateTitle === true
      ? "title and regenerateTitle cannot be specified together"
      : undefined
  )
)

/** What the computer prepares before the turn. */
export const ThreadTurnStartBootstrap = Schema.Struct({
  createThread: Schema.optionalKey(
    Schema.Struct({
      projectId: ProjectId,
      title: TrimmedNonEmptyString,
      modelSelection: ModelSelection,
      runtimeMode: RuntimeMode,
      interactionMode: ProviderInteractionMode,
      branch: Schema.NullOr(TrimmedNonEmptyString),
      worktreePath: Schema.NullOr(TrimmedNonEmptyString),
      createdAt: IsoDateTime
    })
  ),
  prepareWorktree: Schema.optionalKey(
    Schema.Struct({
      projectCwd: TrimmedNonEmptyString,
      baseBranch: TrimmedNonEmptyString,
      /** The new branch. */
      branch: Schema.optionalKey(TrimmedNonEmptyString),
      startFromOrigin: Schema.optionalKey(Schema.Boolean)
    })
  ),
  runSetupScript: Schema.optionalKey(Schema.Boolean)
})
export type ThreadTurnStartBootstrap = typeof ThreadTurnStartBootstrap.Type

export const turnStartCommand = <
  Attachment extends Schema.Constraint,
  Runtime extends Schema.Constraint,
  Interaction extends Schema.Constraint
>(
  attachment: Attachment,
  runtimeMode: Runtime,
  interactionMode: Interaction
) =>
  threadCommand("thread.turn.start", {
    message: Schema.Struct({
      messageId: MessageId,
      role: Schema.Literal("user"),
      text: Schema.String,
      attachments: Schema.Array(attachment)
    }),
    modelSelection: Schema.optionalKey(ModelSelection),
    /** What the thread's title is made from. */
    titleSeed: Schema.optionalKey(TrimmedNonEmptyString),
    runtimeMode,
    interactionMode,
    bootstrap: Schema.optionalKey(ThreadTurnStartBootstrap),
    /** The plan that this turn carries out. */
    sourceProposedPlan: Schema.optionalKey(OrchestrationProposedPlanRef),
    createdAt: IsoDateTime
  })

/** An inline image is tried first: with an id, it would otherwise be read as an uploaded one, without its bytes. */
const ClientAttachment = Schema.Union([InlineChatImageAttachment, ChatAttachment])

const ByUser = Schema.Literal("user")

export const arrangementCommands = [
  ProjectCreateCommand,
  command("project.meta.update", {
    projectId: ProjectId,
    title: Schema.optionalKey(TrimmedNonEmptyString),
    workspaceRoot: Schema.optionalKey(TrimmedNonEmptyString),
    defaultModelSelection: Schema.optionalKey(Schema.NullOr(ModelSelection)),
    defaultThreadEnvMode: Schema.optionalKey(Schema.NullOr(ThreadEnvMode)),
    autoPull: Schema.optionalKey(Schema.Boolean),
    faviconPath: Schema.optionalKey(Schema.NullOr(ProjectFaviconPath)),
    projectIcon: Schema.optionalKey(Schema.NullOr(ProjectIconOverride)),
    /** The whole new list. */
    scripts: Schema.optionalKey(Schema.Array(ProjectScript))
  }),
  command("project.delete", { projectId: ProjectId, force: Schema.optionalKey(Schema.Boolean) }),
  threadCommand("thread.create", {
    projectId: ProjectId,
    title: TrimmedNonEmptyString,
    modelSelection: ModelSelection,
    runtimeMode: RuntimeMode,
    interactionMode: withDefault(ProviderInteractionMode, DEFAULT_PROVIDER_INTERACTION_MODE),
    branch: Schema.NullOr(TrimmedNonEmptyString),
    worktreePath: Schema.NullOr(TrimmedNonEmptyString),
    createdAt: IsoDateTime,
    historyImport: Schema.optionalKey(Schema.Literal(true))
  }),
  threadCommand("thread.delete", {}),
  threadCommand("thread.archive", {}),
  threadCommand("thread.unarchive", {}),
  threadCommand("thread.settle", {}),
  threadCommand("thread.unsettle", { reason: ByUser }),
  threadCommand("thread.snooze", { snoozedUntil: IsoDateTime }),
  threadCommand("thread.unsnooze", { reason: ByUser }),
  threadCommand("thread.pin", { orderKey: Schema.optionalKey(TrimmedNonEmptyString) }),
  threadCommand("thread.unpin", {}),
  threadCommand("thread.pin.reorder", { orderKey: TrimmedNonEmptyString }),
  threadCommand("thread.active.reorder", { orderKey: TrimmedNonEmptyString }),
  ThreadMetaUpdateCommand,
  threadCommand("thread.pull-request.link", {
    ...ThreadPullRequestKey.fields,
    url: TrimmedNonEmptyString,
    source: ThreadPullRequestLinkSource
  }),
  threadCommand("thread.pull-request.unlink", ThreadPullRequestKey.fields),
  threadCommand("thread.runtime-mode.set", { runtimeMode: RuntimeMode, createdAt: IsoDateTime }),
  threadCommand("thread.interaction-mode.set", {
    interactionMode: ProviderInteractionMode,
    createdAt: IsoDateTime
  })
] as const

export const agentCommands = [
  threadCommand("thread.turn.interrupt", { turnId: Schema.optionalKey(TurnId), createdAt: IsoDateTime }),
  threadCommand("thread.approval.respond", {
    requestId: ApprovalRequestId,
    decision: ProviderApprovalDecision,
    createdAt: IsoDateTime
  }),
  threadCommand("thread.user-input.respond", {
    requestId: ApprovalRequestId,
    answers: ProviderUserInputAnswers,
    attachmentsByQuestionId: Schema.optionalKey(UserInputAttachments),
    createdAt: IsoDateTime
  }),
  threadCommand("thread.user-input.dismiss", { requestId: ApprovalRequestId, createdAt: IsoDateTime }),
  /** `turnCount` is the `checkpointTurnCount` to which the thread goes back. */
  threadCommand("thread.checkpoint.revert", { turnCount: NonNegativeInt, createdAt: IsoDateTime }),
  threadCommand("thread.session.stop", {
    createdAt: IsoDateTime,
    onlyIfSettled: Schema.optionalKey(Schema.Boolean)
  })
] as const

/** Everything that a client may ask a computer to do with its projects and threads. */
export const ClientOrchestrationCommand = Schema.Union([
  ...arrangementCommands,
  turnStartCommand(ClientAttachment, RuntimeMode, ProviderInteractionMode),
  ...agentCommands
])
export type ClientOrchestrationCommand = typeof ClientOrchestrationCommand.Type

/** The command is accepted. What came of it arrives as events, up to this `sequence` or beyond. */
export const DispatchResult = Schema.Struct({ sequence: NonNegativeInt })
export type DispatchResult = typeof DispatchResult.Type

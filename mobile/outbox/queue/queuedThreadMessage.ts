import { CommandId, EnvironmentId, MessageId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import {
  ModelSelection,
  ProviderInteractionMode,
  RuntimeMode
} from "@quarnix/contracts/orchestration/turnInputs"
import { IsoDateTime } from "@quarnix/contracts/schema"
import * as Schema from "effect/Schema"
import { DraftComposerAttachmentSchema } from "../attachments/draftAttachment"

/** Where a thread that does not exist yet is to begin. */
export const QueuedThreadCreation = Schema.Struct({
  projectId: ProjectId,
  /** What the case was called and where it lay when the task was queued. */
  projectTitle: Schema.optionalKey(Schema.String),
  projectCwd: Schema.optionalKey(Schema.String),
  workspaceMode: Schema.Literals(["local", "worktree"]),
  branch: Schema.NullOr(Schema.String),
  worktreePath: Schema.NullOr(Schema.String),
  startFromOrigin: Schema.optionalKey(Schema.Boolean)
})
export type QueuedThreadCreation = typeof QueuedThreadCreation.Type

/** What the user has sent and the computer has not taken yet. A record is never changed, only replaced. */
export const QueuedThreadMessageSchema = Schema.Struct({
  environmentId: EnvironmentId,
  /** For a new task, the id that its thread will have. */
  threadId: ThreadId,
  /** By both ids a computer knows that it has been sent the message before. */
  messageId: MessageId,
  commandId: CommandId,
  text: Schema.String,
  attachments: Schema.Array(DraftComposerAttachmentSchema),
  // Those left out are the thread's own.
  modelSelection: Schema.optionalKey(ModelSelection),
  runtimeMode: Schema.optionalKey(RuntimeMode),
  interactionMode: Schema.optionalKey(ProviderInteractionMode),
  /** There for a new task, and for nothing else. */
  creation: Schema.optionalKey(QueuedThreadCreation),
  /** When it was sent. Orders the messages of a thread. */
  createdAt: IsoDateTime
})
export type QueuedThreadMessage = typeof QueuedThreadMessageSchema.Type

/** By thread, each list in the order in which it was sent. */
export type QueuedThreadMessages = Readonly<Record<string, ReadonlyArray<QueuedThreadMessage>>>

import { type ScopedThreadKey, scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { CommandId, EnvironmentId, MessageId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import {
  ModelSelection,
  ProviderInteractionMode,
  RuntimeMode
} from "@quarnix/contracts/orchestration/turnInputs"
import { IsoDateTime } from "@quarnix/contracts/schema"
import { compareText } from "@quarnix/shared/compareText"
import * as Schema from "effect/Schema"
import { DraftComposerAttachmentSchema } from "../attachments/draftAttachment"

/** Where a thread that does not exist yet is to begin. */
const QueuedThreadCreation = Schema.Struct({
  projectId: ProjectId,
  /** What the case was called and where it lay when the task was queued. */
  projectTitle: Schema.optionalKey(Schema.String),
  projectCwd: Schema.optionalKey(Schema.String),
  workspaceMode: Schema.Literals(["local", "worktree"]),
  branch: Schema.NullOr(Schema.String),
  worktreePath: Schema.NullOr(Schema.String),
  startFromOrigin: Schema.optionalKey(Schema.Boolean)
})
type QueuedThreadCreation = typeof QueuedThreadCreation.Type

/** What the user has sent and the computer has not taken yet. A record is never changed, only replaced. */
const QueuedThreadMessageSchema = Schema.Struct({
  environmentId: EnvironmentId,
  /** For a new task, the id that its thread will have. */
  threadId: ThreadId,
  /** The computer recognizes a repeated message by these two ids. */
  messageId: MessageId,
  commandId: CommandId,
  text: Schema.String,
  attachments: Schema.Array(DraftComposerAttachmentSchema),
  // Absent settings are those of the thread.
  modelSelection: Schema.optionalKey(ModelSelection),
  runtimeMode: Schema.optionalKey(RuntimeMode),
  interactionMode: Schema.optionalKey(ProviderInteractionMode),
  /** There for a new task, and for nothing else. */
  creation: Schema.optionalKey(QueuedThreadCreation),
  /**
   * The case of the conversation. If the conversation is deleted before the message arrives, the message becomes the draft of
   * a new task in this case.
   */
  projectId: Schema.optionalKey(ProjectId),
  /** The field that the message was sent from, and how often the drafts had been saved by then. */
  sentFrom: Schema.optionalKey(
    Schema.Struct({
      draftKey: Schema.String,
      writes: Schema.Int,
      /** The ids of messages that had come back into the field and were still in the queue. They are sent as part of this one. */
      contained: Schema.optionalKey(Schema.Array(Schema.String)),
      /** The keys of fields whose content had just been moved into this one. On the disk, they may still have it. */
      emptied: Schema.optionalKey(Schema.Array(Schema.String))
    })
  ),
  /** True if the message was sent before: the computer may have it, although no answer came. */
  mayHaveArrived: Schema.optionalKey(Schema.Boolean),
  /**
   * True if the user wants to edit the message. It goes back into its field once the computer has said that it does not have it.
   */
  isWantedBack: Schema.optionalKey(Schema.Boolean),
  /** The content as it was sent, which is what the computer has if it arrived. The message may have been edited since. */
  sentAs: Schema.optionalKey(
    Schema.Struct({
      text: Schema.String,
      attachmentIds: Schema.Array(Schema.String),
      /** The time of the latest event in the conversation when the message was sent, by the computer's clock. */
      after: Schema.optionalKey(IsoDateTime)
    })
  ),
  /** When it was sent. Orders the messages of a thread. */
  createdAt: IsoDateTime
})
export type QueuedThreadMessage = typeof QueuedThreadMessageSchema.Type

/** The queued messages of each conversation, in the order of sending. */
export type QueuedThreadMessages = Readonly<Record<ScopedThreadKey, ReadonlyArray<QueuedThreadMessage>>>

/** What is written. Version 4 is read too: a later app may have left it behind. */
const WRITTEN_VERSION = 3

const StoredMessage = Schema.Struct({
  ...QueuedThreadMessageSchema.fields,
  schemaVersion: Schema.Literals([1, 2, 3, 4])
})

const StoredMessageText = Schema.fromJsonString(StoredMessage)

const withoutVersion = ({ schemaVersion: _, ...message }: typeof StoredMessage.Type): QueuedThreadMessage =>
  message

export const encodeQueuedThreadMessage = (message: QueuedThreadMessage): unknown =>
  Schema.encodeSync(StoredMessage)({ ...message, schemaVersion: WRITTEN_VERSION })

/** Throws for what is no message. */
export const decodeQueuedThreadMessage = (value: unknown): QueuedThreadMessage =>
  withoutVersion(Schema.decodeUnknownSync(StoredMessage)(value))

export const queuedMessageText = (message: QueuedThreadMessage): string =>
  Schema.encodeSync(StoredMessageText)({ ...message, schemaVersion: WRITTEN_VERSION })

export const readQueuedMessage = (text: string): QueuedThreadMessage =>
  withoutVersion(Schema.decodeUnknownSync(StoredMessageText)(text))

export const queuedMessageThreadKey = ({ environmentId, threadId }: QueuedThreadMessage): ScopedThreadKey =>
  scopedThreadKey(environmentId, threadId)

/** Groups messages by thread. Of two with the same id, the later one takes the place of the earlier one. */
export const groupQueuedThreadMessages = (
  messages: ReadonlyArray<QueuedThreadMessage>
): QueuedThreadMessages => {
  const byId = new Map(messages.map((message) => [message.messageId, message]))
  const groups = Map.groupBy(byId.values(), queuedMessageThreadKey)
  return Object.fromEntries(
    [...groups].map(([key, group]) => [key, group.toSorted((a, b) => compareText(a.createdAt, b.createdAt))])
  )
}

export const flattenQueuedThreadMessages = (
  queued: QueuedThreadMessages
): ReadonlyArray<QueuedThreadMessage> => Object.values(queued).flat()

/**
 * The time of a message that is sent after these: later than all of them, even if the clock was set back. After a
 * restart only the times tell the order.
 */
export const createdAfter = (earlier: ReadonlyArray<string>, now: number): string =>
  new Date(Math.max(now, ...earlier.map((time) => (Date.parse(time) || 0) + 1))).toISOString()

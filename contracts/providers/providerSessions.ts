import * as Schema from "effect/Schema"
import { ApprovalRequestId, EventId, ProviderItemId, ThreadId, TurnId } from "../identifiers.ts"
import {
  PROVIDER_SEND_TURN_MAX_ATTACHMENTS,
  PROVIDER_SEND_TURN_MAX_INPUT_CHARS
} from "../orchestration/sendTurnLimits.ts"
import {
  ChatAttachment,
  ModelSelection,
  ProviderApprovalDecision,
  ProviderApprovalPolicy,
  ProviderInteractionMode,
  ProviderRequestKind,
  ProviderSandboxMode,
  ProviderUserInputAnswers,
  RuntimeMode,
  UserInputAttachments
} from "../orchestration/turnInputs.ts"
import { IsoDateTime, OpaqueFailure, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import { ProviderDriverKind, ProviderInstanceId } from "./providerInstances.ts"

/** An agent at work on a thread. */
export const ProviderSession = Schema.Struct({
  provider: ProviderDriverKind,
  providerInstanceId: Schema.optionalKey(ProviderInstanceId),
  status: Schema.Literals(["connecting", "ready", "running", "error", "closed"]),
  runtimeMode: RuntimeMode,
  cwd: Schema.optionalKey(TrimmedNonEmptyString),
  model: Schema.optionalKey(TrimmedNonEmptyString),
  threadId: ThreadId,
  /** The agent's own note of where to go on. */
  resumeCursor: Schema.optionalKey(Schema.Unknown),
  activeTurnId: Schema.optionalKey(TurnId),
  createdAt: IsoDateTime,
  updatedAt: IsoDateTime,
  lastError: Schema.optionalKey(TrimmedNonEmptyString)
})
export type ProviderSession = typeof ProviderSession.Type

export const ProviderSessionStartInput = Schema.Struct({
  threadId: ThreadId,
  provider: Schema.optionalKey(ProviderDriverKind),
  providerInstanceId: Schema.optionalKey(ProviderInstanceId),
  cwd: Schema.optionalKey(TrimmedNonEmptyString),
  title: Schema.optionalKey(TrimmedNonEmptyString),
  modelSelection: Schema.optionalKey(ModelSelection),
  resumeCursor: Schema.optionalKey(Schema.Unknown),
  approvalPolicy: Schema.optionalKey(ProviderApprovalPolicy),
  sandboxMode: Schema.optionalKey(ProviderSandboxMode),
  runtimeMode: RuntimeMode
})
export type ProviderSessionStartInput = typeof ProviderSessionStartInput.Type

export const ProviderSendTurnInput = Schema.Struct({
  threadId: ThreadId,
  continuation: Schema.optionalKey(Schema.Boolean),
  input: Schema.optionalKey(textUpTo(PROVIDER_SEND_TURN_MAX_INPUT_CHARS)),
  attachments: Schema.optionalKey(
    Schema.Array(ChatAttachment).check(Schema.isMaxLength(PROVIDER_SEND_TURN_MAX_ATTACHMENTS))
  ),
  modelSelection: Schema.optionalKey(ModelSelection),
  interactionMode: Schema.optionalKey(ProviderInteractionMode)
})
export type ProviderSendTurnInput = typeof ProviderSendTurnInput.Type

export const ProviderTurnStartResult = Schema.Struct({
  threadId: ThreadId,
  turnId: TurnId,
  resumeCursor: Schema.optionalKey(Schema.Unknown)
})
export type ProviderTurnStartResult = typeof ProviderTurnStartResult.Type

export const ProviderInterruptTurnInput = Schema.Struct({
  threadId: ThreadId,
  turnId: Schema.optionalKey(TurnId)
})
export type ProviderInterruptTurnInput = typeof ProviderInterruptTurnInput.Type

export const ProviderStopSessionInput = Schema.Struct({ threadId: ThreadId })
export type ProviderStopSessionInput = typeof ProviderStopSessionInput.Type

export const ProviderRespondToRequestInput = Schema.Struct({
  threadId: ThreadId,
  requestId: ApprovalRequestId,
  decision: ProviderApprovalDecision
})
export type ProviderRespondToRequestInput = typeof ProviderRespondToRequestInput.Type

export const ProviderRespondToUserInputInput = Schema.Struct({
  threadId: ThreadId,
  requestId: ApprovalRequestId,
  answers: ProviderUserInputAnswers,
  attachmentsByQuestionId: Schema.optionalKey(UserInputAttachments)
})
export type ProviderRespondToUserInputInput = typeof ProviderRespondToUserInputInput.Type

/** Sends a thread to the agent's vendor, with a word on what went wrong. */
export const ProviderUploadFeedbackInput = Schema.Struct({
  threadId: ThreadId,
  reason: Schema.optionalKey(TrimmedNonEmptyString)
})
export type ProviderUploadFeedbackInput = typeof ProviderUploadFeedbackInput.Type

export const ProviderUploadFeedbackResult = Schema.Struct({ feedbackId: TrimmedNonEmptyString })
export type ProviderUploadFeedbackResult = typeof ProviderUploadFeedbackResult.Type

export class ProviderUploadFeedbackError extends Schema.TaggedError<ProviderUploadFeedbackError>()(
  "ProviderUploadFeedbackError",
  { threadId: ThreadId, cause: Schema.optionalKey(OpaqueFailure) }
) {
  override get message(): string {
    return `Failed to upload feedback for thread ${this.threadId}.`
  }
}

/** What an agent said, as the computer received it. */
export const ProviderEvent = Schema.Struct({
  id: EventId,
  kind: Schema.Literals(["session", "notification", "request", "error"]),
  provider: ProviderDriverKind,
  providerInstanceId: Schema.optionalKey(ProviderInstanceId),
  threadId: ThreadId,
  createdAt: IsoDateTime,
  method: TrimmedNonEmptyString,
  message: Schema.optionalKey(TrimmedNonEmptyString),
  turnId: Schema.optionalKey(TurnId),
  itemId: Schema.optionalKey(ProviderItemId),
  requestId: Schema.optionalKey(ApprovalRequestId),
  requestKind: Schema.optionalKey(ProviderRequestKind),
  textDelta: Schema.optionalKey(Schema.String),
  payload: Schema.optionalKey(Schema.Unknown)
})
export type ProviderEvent = typeof ProviderEvent.Type

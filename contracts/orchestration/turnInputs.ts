import * as Schema from "effect/Schema"
import * as SchemaTransformation from "effect/SchemaTransformation"
import { ApprovalRequestId, CommandId } from "../identifiers.ts"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { ProviderOptionSelections } from "../providers/providerOptions.ts"
import { NonNegativeInt, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import {
  PROVIDER_SEND_TURN_MAX_ATTACHMENTS,
  PROVIDER_SEND_TURN_MAX_FILE_BYTES,
  PROVIDER_SEND_TURN_MAX_IMAGE_BYTES
} from "./sendTurnLimits.ts"
import { SnapShotSource } from "./snapShotSource.ts"

const CurrentModelSelection = Schema.Struct({
  instanceId: ProviderInstanceId,
  model: TrimmedNonEmptyString,
  options: Schema.optionalKey(ProviderOptionSelections)
})

/** Older peers called the instance `provider`. It counts only where the key `instanceId` is absent. */
const LegacyModelSelection = Schema.Struct({
  provider: ProviderInstanceId,
  instanceId: Schema.optionalKey(Schema.Never),
  model: TrimmedNonEmptyString,
  options: Schema.optionalKey(ProviderOptionSelections)
}).pipe(
  Schema.decodeTo(
    Schema.toType(CurrentModelSelection),
    SchemaTransformation.transform({
      decode: ({ provider, ...rest }) => ({ ...rest, instanceId: provider }),
      encode: ({ instanceId, ...rest }) => ({ provider: instanceId, ...rest })
    })
  )
)

/** Which agent and which of its models serve a thread or a turn. Always written in the current form. */
export const ModelSelection = Schema.Union([CurrentModelSelection, LegacyModelSelection])
export type ModelSelection = typeof ModelSelection.Type

/** How much the agent may do before it asks. */
export const RuntimeMode = Schema.Literals(["approval-required", "auto-accept-edits", "auto", "full-access"])
export type RuntimeMode = typeof RuntimeMode.Type
export const DEFAULT_RUNTIME_MODE: RuntimeMode = "full-access"

/** With "plan" the agent answers with a plan and waits. */
export const ProviderInteractionMode = Schema.Literals(["default", "plan"])
export type ProviderInteractionMode = typeof ProviderInteractionMode.Type
export const DEFAULT_PROVIDER_INTERACTION_MODE: ProviderInteractionMode = "default"

export const ProviderApprovalPolicy = Schema.Literals(["untrusted", "on-failure", "on-request", "never"])
export type ProviderApprovalPolicy = typeof ProviderApprovalPolicy.Type

export const ProviderSandboxMode = Schema.Literals(["read-only", "workspace-write", "danger-full-access"])
export type ProviderSandboxMode = typeof ProviderSandboxMode.Type

/** What an agent asks the user to allow or to answer. */
export const ProviderRequestKind = Schema.Literals(["command", "file-read", "file-change", "mcp-elicitation"])
export type ProviderRequestKind = typeof ProviderRequestKind.Type

export const AssistantDeliveryMode = Schema.Literals(["buffered", "streaming"])
export type AssistantDeliveryMode = typeof AssistantDeliveryMode.Type

export const ProviderApprovalDecision = Schema.Literals([
  "accept",
  "acceptForSession",
  "acceptAlways",
  "decline",
  "cancel"
])
export type ProviderApprovalDecision = typeof ProviderApprovalDecision.Type

/** A button under an approval request. */
export const ProviderApprovalOption = Schema.Struct({
  decision: ProviderApprovalDecision,
  label: TrimmedNonEmptyString,
  warning: Schema.optionalKey(TrimmedNonEmptyString)
})
export type ProviderApprovalOption = typeof ProviderApprovalOption.Type

/** The user's answers by the id of the question. */
export const ProviderUserInputAnswers = Schema.Record(Schema.String, Schema.Unknown)
export type ProviderUserInputAnswers = typeof ProviderUserInputAnswers.Type

export const CorrelationId = CommandId
export type CorrelationId = typeof CorrelationId.Type

export const ChatAttachmentId = TrimmedNonEmptyString.check(
  Schema.isMaxLength(128),
  Schema.isPattern(/^[a-z0-9_-]+$/i)
)
export type ChatAttachmentId = typeof ChatAttachmentId.Type

const FileName = textUpTo(255)
const MimeType = textUpTo(100)
const ImageMimeType = MimeType.check(Schema.isPattern(/^image\//i))
const ImageSize = NonNegativeInt.check(Schema.isLessThanOrEqualTo(PROVIDER_SEND_TURN_MAX_IMAGE_BYTES))

export const ChatImageAttachment = Schema.Struct({
  type: Schema.Literal("image"),
  id: ChatAttachmentId,
  name: FileName,
  mimeType: ImageMimeType,
  sizeBytes: ImageSize,
  source: Schema.optionalKey(SnapShotSource)
})
export type ChatImageAttachment = typeof ChatImageAttachment.Type

export const ChatFileAttachment = Schema.Struct({
  type: Schema.Literal("file"),
  id: ChatAttachmentId,
  name: FileName,
  mimeType: MimeType,
  sizeBytes: NonNegativeInt.check(
    Schema.isBetween({ minimum: 1, maximum: PROVIDER_SEND_TURN_MAX_FILE_BYTES })
  )
})
export type ChatFileAttachment = typeof ChatFileAttachment.Type

/** A type that only newer peers know. Refuses "image" and "file", so that a malformed image is an error. */
export const ChatUnknownAttachment = Schema.Struct({
  type: TrimmedNonEmptyString.check(Schema.isMaxLength(50), Schema.isPattern(/^(?!(?:image|file)$)/)),
  id: ChatAttachmentId,
  name: FileName,
  mimeType: MimeType,
  sizeBytes: NonNegativeInt
})
export type ChatUnknownAttachment = typeof ChatUnknownAttachment.Type

export const ChatAttachment = Schema.Union([ChatImageAttachment, ChatFileAttachment, ChatUnknownAttachment])
export type ChatAttachment = typeof ChatAttachment.Type

/** An image that travels inside the turn, where a client has not uploaded it before. */
export const InlineChatImageAttachment = Schema.Struct({
  type: Schema.Literal("image"),
  name: FileName,
  mimeType: ImageMimeType,
  sizeBytes: ImageSize,
  dataUrl: textUpTo(14_000_000),
  source: Schema.optionalKey(SnapShotSource)
})
export type InlineChatImageAttachment = typeof InlineChatImageAttachment.Type

/** The attachments of the user's answers, by the id of the question. */
export const UserInputAttachments = Schema.Record(
  Schema.String,
  Schema.Array(Schema.Union([ChatImageAttachment, ChatFileAttachment])).check(
    Schema.isMaxLength(PROVIDER_SEND_TURN_MAX_ATTACHMENTS)
  )
)
export type UserInputAttachments = typeof UserInputAttachments.Type

/** The answers to one request of the agent, as a thread's activity keeps them. */
export const UserInputAttachmentAnswerPayload = Schema.Struct({
  requestId: ApprovalRequestId,
  questionTextById: Schema.optionalKey(Schema.Record(Schema.String, Schema.String)),
  answers: ProviderUserInputAnswers,
  attachmentsByQuestionId: UserInputAttachments
})
export type UserInputAttachmentAnswerPayload = typeof UserInputAttachmentAnswerPayload.Type

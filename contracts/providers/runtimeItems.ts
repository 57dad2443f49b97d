import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString } from "../schema.ts"
import {
  ToolActivityIcon,
  ToolActivitySource,
  ToolActivitySurface,
  ToolLifecycleItemType
} from "./toolActivity.ts"

const text = Schema.optionalKey(TrimmedNonEmptyString)

export const CanonicalItemType = Schema.Literals([
  "user_message",
  "assistant_message",
  "reasoning",
  "plan",
  ...ToolLifecycleItemType.literals,
  "review_entered",
  "review_exited",
  "context_compaction",
  "error",
  "unknown"
])
export type CanonicalItemType = typeof CanonicalItemType.Type

export const CanonicalRequestType = Schema.Literals([
  "command_execution_approval",
  "file_read_approval",
  "file_change_approval",
  "apply_patch_approval",
  "exec_command_approval",
  "mcp_elicitation_approval",
  "tool_user_input",
  "dynamic_tool_call",
  "auth_tokens_refresh",
  "unknown"
])
export type CanonicalRequestType = typeof CanonicalRequestType.Type

/** A message, a thought or a tool at work, from its start to its end. */
export const ItemLifecyclePayload = Schema.Struct({
  itemType: CanonicalItemType,
  status: Schema.optionalKey(Schema.Literals(["inProgress", "completed", "failed", "declined"])),
  title: text,
  detail: text,
  toolSurface: Schema.optionalKey(ToolActivitySurface),
  toolIcon: Schema.optionalKey(ToolActivityIcon),
  toolSource: Schema.optionalKey(ToolActivitySource),
  data: Schema.optionalKey(Schema.Unknown),
  agentId: text,
  parentToolUseId: text
})
export type ItemLifecyclePayload = typeof ItemLifecyclePayload.Type

const UserInputQuestionOption = Schema.Struct({
  label: TrimmedNonEmptyString,
  description: Schema.String,
  value: Schema.optionalKey(Schema.String),
  recommended: Schema.optionalKey(Schema.Boolean)
})

/** What an agent asks the user. */
export const UserInputQuestion = Schema.Struct({
  id: TrimmedNonEmptyString,
  header: TrimmedNonEmptyString,
  question: TrimmedNonEmptyString,
  options: Schema.Array(UserInputQuestionOption),
  allowCustomAnswer: Schema.optionalKey(Schema.Boolean),
  /** Whether several options can be chosen. False in a question that is made here; a received one may leave it out. */
  multiSelect: Schema.optionalKey(Schema.Boolean).pipe(Schema.withConstructorDefault(Effect.succeed(false)))
})
export type UserInputQuestion = typeof UserInputQuestion.Type

export const UserInputRequestedPayload = Schema.Struct({
  questions: Schema.Array(UserInputQuestion),
  /** "message" if the user answers with an ordinary message. */
  responseMode: Schema.optionalKey(Schema.Literal("message"))
})
export type UserInputRequestedPayload = typeof UserInputRequestedPayload.Type

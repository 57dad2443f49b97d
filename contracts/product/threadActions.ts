import * as Schema from "effect/Schema"
import { ProjectId, ThreadId } from "../identifiers.ts"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { NonNegativeInt } from "../schema.ts"
import { NonEmptyText } from "./fileChunks.ts"

export const VeskoraThreadActionErrorReason = Schema.Literals([
  "not_found",
  "running",
  "already_in_project",
  "failed"
])
export type VeskoraThreadActionErrorReason = typeof VeskoraThreadActionErrorReason.Type

export class VeskoraThreadActionError extends Schema.TaggedError<VeskoraThreadActionError>()(
  "VeskoraThreadActionError",
  { reason: VeskoraThreadActionErrorReason, message: Schema.String }
) {}

export const VeskoraThreadAddToProjectInput = Schema.Struct({ threadId: ThreadId, projectId: ProjectId })
export type VeskoraThreadAddToProjectInput = typeof VeskoraThreadAddToProjectInput.Type

export const WsVeskoraThreadAddToProjectRpc = declareRequest(WS_METHODS.veskoraThreadAddToProject, {
  payload: VeskoraThreadAddToProjectInput,
  success: Schema.Struct({}),
  errors: [VeskoraThreadActionError]
})

export const VeskoraThreadRetryInput = Schema.Struct({ threadId: ThreadId })
export type VeskoraThreadRetryInput = typeof VeskoraThreadRetryInput.Type

export const WsVeskoraThreadRetryRpc = declareRequest(WS_METHODS.veskoraThreadRetry, {
  payload: VeskoraThreadRetryInput,
  success: Schema.Struct({}),
  errors: [VeskoraThreadActionError]
})

/** An action on a block inside a message, which the computer's capabilities list by name. */
export const VeskoraBlockActionInput = Schema.Struct({
  threadId: ThreadId,
  messageId: NonEmptyText,
  /** The block's number within the message. */
  blockOrdinal: NonNegativeInt,
  action: NonEmptyText,
  /** The item inside the block. */
  itemIndex: Schema.optionalKey(NonNegativeInt),
  input: Schema.optionalKey(Schema.Unknown)
})
export type VeskoraBlockActionInput = typeof VeskoraBlockActionInput.Type

/** Whether the action succeeded is said inside the answer, whose form the reader of blocks checks. */
export const WsVeskoraBlockActionRpc = declareRequest(WS_METHODS.veskoraBlockAction, {
  payload: VeskoraBlockActionInput,
  success: Schema.Unknown
})

export const VeskoraBlockMarksInput = Schema.Struct({ threadId: ThreadId })
export type VeskoraBlockMarksInput = typeof VeskoraBlockMarksInput.Type

export const WsVeskoraBlockMarksRpc = declareRequest(WS_METHODS.veskoraBlockMarks, {
  payload: VeskoraBlockMarksInput,
  success: Schema.Unknown
})

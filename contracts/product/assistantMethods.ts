import * as Schema from "effect/Schema"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { absentOrNull, ForwardCompatibleArray, OptionalPart } from "../schema.ts"
import {
  VeskoraAssistantCard,
  VeskoraAssistantMessage,
  VeskoraAssistantPatrol,
  VeskoraAssistantRoutine,
  VeskoraAssistantRule,
  VeskoraAssistantSnapshot
} from "./assistantSnapshot.ts"
import { VeskoraCaseError } from "./caseMethods.ts"

/** The computer refused the command itself: sending it again would not help. */
export class VeskoraAssistantError extends Schema.TaggedError<VeskoraAssistantError>()(
  "VeskoraAssistantError",
  {
    code: Schema.String,
    message: Schema.String
  }
) {}

const errors = [VeskoraAssistantError, VeskoraCaseError] as const

const OptionalText = Schema.optionalKey(Schema.NullOr(Schema.String))
const OptionalTexts = Schema.optionalKey(Schema.Array(Schema.String))

export const WsVeskoraAssistantSnapshotRpc = declareRequest(WS_METHODS.veskoraAssistantSnapshot, {
  success: VeskoraAssistantSnapshot,
  errors
})

/** The conversation of one past day. */
export const WsVeskoraAssistantHistoryDayRpc = declareRequest(WS_METHODS.veskoraAssistantHistoryDay, {
  payload: Schema.Struct({ date: Schema.String }),
  success: Schema.Struct({
    date: Schema.String,
    summary: OptionalPart(Schema.String),
    messages: ForwardCompatibleArray(VeskoraAssistantMessage)
  }),
  errors
})

export const VeskoraAssistantDecision = Schema.Literals(["approve", "snooze", "dismiss", "undo", "retry"])
export type VeskoraAssistantDecision = typeof VeskoraAssistantDecision.Type

/** What the lawyer chose on the card. Only the fields that were chosen are sent. */
export const VeskoraAssistantDecisionPatch = Schema.Struct({
  selectedVariantId: Schema.optionalKey(Schema.String),
  snoozeUntil: Schema.optionalKey(Schema.String),
  projectId: Schema.optionalKey(Schema.String),
  acceptedFactIds: OptionalTexts,
  triageProjectId: Schema.optionalKey(Schema.String),
  selectedActionIds: OptionalTexts,
  scope: Schema.optionalKey(Schema.String)
})
export type VeskoraAssistantDecisionPatch = typeof VeskoraAssistantDecisionPatch.Type

/** The card as it now stands. */
const CardReply = Schema.Struct({ ok: Schema.Boolean, card: absentOrNull(VeskoraAssistantCard) })

const ConversationReply = Schema.Struct({
  ok: Schema.Boolean,
  conversationId: OptionalText,
  snapshot: absentOrNull(VeskoraAssistantSnapshot)
})

// A command keeps its `commandId` when it failed on the way and is sent again, so that the computer carries it out once.

export const WsVeskoraAssistantDecideRpc = declareRequest(WS_METHODS.veskoraAssistantDecide, {
  payload: Schema.Struct({
    commandId: Schema.String,
    cardId: Schema.String,
    version: Schema.Finite,
    decision: VeskoraAssistantDecision,
    patch: Schema.optionalKey(VeskoraAssistantDecisionPatch)
  }),
  success: CardReply,
  errors
})

export const WsVeskoraAssistantAnswerRpc = declareRequest(WS_METHODS.veskoraAssistantAnswer, {
  payload: Schema.Struct({
    commandId: Schema.String,
    cardId: Schema.String,
    version: Schema.Finite,
    optionIds: Schema.Array(Schema.String),
    text: OptionalText
  }),
  success: CardReply,
  errors
})

export const WsVeskoraAssistantSendPromptRpc = declareRequest(WS_METHODS.veskoraAssistantSendPrompt, {
  payload: Schema.Struct({
    commandId: Schema.String,
    text: Schema.String,
    attachmentIds: OptionalTexts,
    projectId: OptionalText
  }),
  success: ConversationReply,
  errors
})

/** Stops the running conversation. */
export const WsVeskoraAssistantCancelRpc = declareRequest(WS_METHODS.veskoraAssistantCancel, {
  success: Schema.Struct({ ok: Schema.Boolean }),
  errors
})

export const WsVeskoraAssistantRetryRpc = declareRequest(WS_METHODS.veskoraAssistantRetry, {
  success: ConversationReply,
  errors
})

export const WsVeskoraAssistantRunPatrolRpc = declareRequest(WS_METHODS.veskoraAssistantRunPatrol, {
  payload: Schema.Struct({ commandId: Schema.String }),
  success: Schema.Struct({ ok: Schema.Boolean, patrol: absentOrNull(VeskoraAssistantPatrol) }),
  errors
})

export const WsVeskoraAssistantToggleRoutineRpc = declareRequest(WS_METHODS.veskoraAssistantToggleRoutine, {
  payload: Schema.Struct({ commandId: Schema.String, routineId: Schema.String, enabled: Schema.Boolean }),
  success: Schema.Struct({
    ok: Schema.Boolean,
    routines: absentOrNull(Schema.Array(VeskoraAssistantRoutine))
  }),
  errors
})

export const WsVeskoraAssistantSetAutonomyTierRpc = declareRequest(
  WS_METHODS.veskoraAssistantSetAutonomyTier,
  {
    payload: Schema.Struct({ commandId: Schema.String, ruleId: Schema.String, tier: Schema.String }),
    success: Schema.Struct({
      ok: Schema.Boolean,
      rules: absentOrNull(Schema.Array(VeskoraAssistantRule))
    }),
    errors
  }
)

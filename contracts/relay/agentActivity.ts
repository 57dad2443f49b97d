import * as Schema from "effect/Schema"
import { described } from "../descriptions.ts"
import { EnvironmentId, ThreadId } from "../identifiers.ts"
import { NonNegativeInt, TrimmedNonEmptyString } from "../schema.ts"
import { REGISTERED_CLAIMS, SignedProof } from "./signedProofs.ts"

export const RelayAgentAwarenessPhase = Schema.Literals([
  "starting",
  "running",
  "waiting_for_approval",
  "waiting_for_input",
  "completed",
  "failed",
  "stale"
])
export type RelayAgentAwarenessPhase = typeof RelayAgentAwarenessPhase.Type

/** What the agent of one thread is doing, as its computer publishes it. */
export const RelayAgentActivityState = Schema.Struct({
  environmentId: EnvironmentId,
  threadId: ThreadId,
  projectTitle: TrimmedNonEmptyString,
  threadTitle: TrimmedNonEmptyString,
  phase: RelayAgentAwarenessPhase,
  headline: TrimmedNonEmptyString,
  detail: Schema.optionalKey(TrimmedNonEmptyString),
  modelTitle: TrimmedNonEmptyString,
  updatedAt: TrimmedNonEmptyString,
  deepLink: TrimmedNonEmptyString
})
export type RelayAgentActivityState = typeof RelayAgentActivityState.Type

export const RelayAgentActivityAggregateRow = Schema.Struct({
  environmentId: EnvironmentId,
  threadId: ThreadId,
  projectTitle: TrimmedNonEmptyString,
  threadTitle: TrimmedNonEmptyString,
  modelTitle: TrimmedNonEmptyString,
  phase: RelayAgentAwarenessPhase,
  status: TrimmedNonEmptyString,
  updatedAt: TrimmedNonEmptyString,
  deepLink: TrimmedNonEmptyString
})
export type RelayAgentActivityAggregateRow = typeof RelayAgentActivityAggregateRow.Type

/** All active threads of an account, as one Live Activity shows them. */
export const RelayAgentActivityAggregateState = Schema.Struct({
  title: TrimmedNonEmptyString,
  subtitle: TrimmedNonEmptyString,
  activeCount: NonNegativeInt,
  updatedAt: TrimmedNonEmptyString,
  activities: Schema.Array(RelayAgentActivityAggregateRow)
})
export type RelayAgentActivityAggregateState = typeof RelayAgentActivityAggregateState.Type

export const RelayAgentActivitySnapshotResponse = Schema.Struct({
  aggregate: Schema.NullOr(RelayAgentActivityAggregateState)
})
export type RelayAgentActivitySnapshotResponse = typeof RelayAgentActivitySnapshotResponse.Type

export const RelayAgentActivityPublishProofPayload = Schema.Struct({
  ...REGISTERED_CLAIMS,
  environmentId: EnvironmentId,
  threadId: ThreadId,
  state: Schema.NullOr(RelayAgentActivityState)
})
export type RelayAgentActivityPublishProofPayload = typeof RelayAgentActivityPublishProofPayload.Type

export const RelayAgentActivityPublishRequest = Schema.Struct({
  state: Schema.NullOr(RelayAgentActivityState).annotate({
    description: "Current agent-awareness state, or null to remove the published state."
  }),
  proof: described("Environment-signed JWT covering this published activity state.", SignedProof)
}).annotate({ description: "Publishes a signed agent-awareness update from an environment." })
export type RelayAgentActivityPublishRequest = typeof RelayAgentActivityPublishRequest.Type

export const RelayDeliveryKind = Schema.Literals([
  "live_activity_start",
  "live_activity_update",
  "live_activity_end",
  "push_notification"
])
export type RelayDeliveryKind = typeof RelayDeliveryKind.Type

/** What became of one message to one phone, with the answer of the push service. */
export const RelayDeliveryResult = Schema.Struct({
  deviceId: TrimmedNonEmptyString,
  kind: RelayDeliveryKind,
  ok: Schema.Boolean,
  queued: Schema.optionalKey(Schema.Boolean),
  apnsStatus: Schema.NullOr(Schema.Finite),
  apnsReason: Schema.NullOr(Schema.String),
  apnsId: Schema.NullOr(Schema.String)
})
export type RelayDeliveryResult = typeof RelayDeliveryResult.Type

export const RelayPublishResponse = Schema.Struct({
  ok: Schema.Boolean,
  deliveries: Schema.Array(RelayDeliveryResult)
})
export type RelayPublishResponse = typeof RelayPublishResponse.Type

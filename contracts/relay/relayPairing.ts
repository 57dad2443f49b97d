import * as Schema from "effect/Schema"
import { ExecutionEnvironmentDescriptor } from "../environment/environmentDescriptor.ts"

// How a phone is paired over the relay. These messages travel sealed: the relay reads none of them.

/** The phone asks with the proof that it read the computer's QR code, or as a device of the same account. */
export const PairRequest = Schema.Struct({
  type: Schema.Literal("pair_request"),
  v: Schema.Literal(1),
  proof: Schema.optionalKey(Schema.String),
  mode: Schema.optionalKey(Schema.Literal("account")),
  device: Schema.Struct({
    id: Schema.NonEmptyString,
    label: Schema.String,
    platform: Schema.Literals(["android", "ios"]),
    model: Schema.optionalKey(Schema.String)
  })
})
export type PairRequest = typeof PairRequest.Type

/** The computer is asking its user. */
export const PairPending = Schema.Struct({
  type: Schema.Literal("pair_pending"),
  timeoutSeconds: Schema.optionalKey(Schema.Unknown)
})
export type PairPending = typeof PairPending.Type

export const PairAccepted = Schema.Struct({
  type: Schema.Literal("pair_result"),
  ok: Schema.Literal(true),
  environment: ExecutionEnvironmentDescriptor,
  /** The credential of all later connections. */
  pairingToken: Schema.NonEmptyString
})
export type PairAccepted = typeof PairAccepted.Type

export const PairRefused = Schema.Struct({
  type: Schema.Literal("pair_result"),
  reason: Schema.optionalKey(Schema.Unknown)
})
export type PairRefused = typeof PairRefused.Type

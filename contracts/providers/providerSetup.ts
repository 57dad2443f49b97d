import * as Schema from "effect/Schema"
import { IsoDateTime, NonNegativeInt, OpaqueFailure, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import { ProviderDriverKind, ProviderInstanceId } from "./providerInstances.ts"

/** Names one sign-in or one installation. */
const FlowId = textUpTo(128)

export const ProviderSetupInput = Schema.Struct({ instanceId: ProviderInstanceId })
export type ProviderSetupInput = typeof ProviderSetupInput.Type

/** Where the sign-in to an agent's account stands. */
export const ProviderAuthState = Schema.Struct({
  instanceId: ProviderInstanceId,
  phase: Schema.Literals(["idle", "starting", "waiting", "verifying", "succeeded", "failed", "cancelled"]),
  flowId: Schema.NullOr(FlowId),
  /** Where the user signs in. */
  authorizationUrl: Schema.NullOr(Schema.String),
  expiresAt: Schema.NullOr(IsoDateTime),
  message: Schema.NullOr(Schema.String)
})
export type ProviderAuthState = typeof ProviderAuthState.Type

export const ProviderAuthCompleteInput = Schema.Struct({
  instanceId: ProviderInstanceId,
  flowId: FlowId,
  /** The address to which the sign-in led. It holds a credential. */
  callbackUrl: textUpTo(16_384)
})
export type ProviderAuthCompleteInput = typeof ProviderAuthCompleteInput.Type

export const ProviderAuthCancelInput = Schema.Struct({ instanceId: ProviderInstanceId, flowId: FlowId })
export type ProviderAuthCancelInput = typeof ProviderAuthCancelInput.Type

/** Where the installation of an agent's program stands. */
export const ProviderInstallState = Schema.Struct({
  driver: ProviderDriverKind,
  operationId: Schema.NullOr(FlowId),
  phase: Schema.Literals([
    "idle",
    "downloading",
    "extracting",
    "verifying",
    "succeeded",
    "failed",
    "cancelled"
  ]),
  downloadedBytes: NonNegativeInt,
  totalBytes: Schema.NullOr(NonNegativeInt),
  version: Schema.NullOr(TrimmedNonEmptyString),
  installedVersion: Schema.NullOr(TrimmedNonEmptyString),
  canRemove: Schema.Boolean,
  message: Schema.NullOr(Schema.String)
})
export type ProviderInstallState = typeof ProviderInstallState.Type

export const ProviderInstallCancelInput = Schema.Struct({
  instanceId: ProviderInstanceId,
  operationId: FlowId
})
export type ProviderInstallCancelInput = typeof ProviderInstallCancelInput.Type

export class ProviderSetupError extends Schema.TaggedError<ProviderSetupError>()("ProviderSetupError", {
  instanceId: ProviderInstanceId,
  operation: Schema.String,
  detail: Schema.String,
  cause: Schema.optionalKey(OpaqueFailure)
}) {
  override get message(): string {
    return this.detail
  }
}

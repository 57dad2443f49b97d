import * as Schema from "effect/Schema"
import { ServerSelfUpdateMethod } from "../environment/environmentDescriptor.ts"
import { ProviderDriverKind, ProviderInstanceId } from "../providers/providerInstances.ts"
import { OpaqueFailure, TrimmedNonEmptyString } from "../schema.ts"
import { ServerProviders } from "./providerStatus.ts"

export const ServerSelfUpdateInput = Schema.Struct({
  targetVersion: TrimmedNonEmptyString,
  continueRunningThreads: Schema.optionalKey(Schema.Boolean)
})
export type ServerSelfUpdateInput = typeof ServerSelfUpdateInput.Type

/** The server has accepted the update and is about to restart. */
export const ServerSelfUpdateResult = Schema.Struct({
  targetVersion: TrimmedNonEmptyString,
  method: ServerSelfUpdateMethod,
  /** The id that the outcome will carry once the server is ready again. */
  updateId: Schema.optionalKey(TrimmedNonEmptyString),
  /** Where it is present, the update goes on only after "server.commitDesktopUpdate" with this token. */
  desktopUpdateToken: Schema.optionalKey(TrimmedNonEmptyString)
})
export type ServerSelfUpdateResult = typeof ServerSelfUpdateResult.Type

/** `requestId` is the `desktopUpdateToken` of the result. */
export const DesktopUpdateCommitInput = Schema.Struct({ requestId: TrimmedNonEmptyString })
export type DesktopUpdateCommitInput = typeof DesktopUpdateCommitInput.Type

export const ServerSelfUpdateProgressStage = Schema.Literals(["downloading", "installing"])
export type ServerSelfUpdateProgressStage = typeof ServerSelfUpdateProgressStage.Type

export const ServerSelfUpdateProgressEvent = Schema.Union([
  Schema.Struct({ type: Schema.Literal("progress"), stage: ServerSelfUpdateProgressStage }),
  Schema.Struct({ type: Schema.Literal("complete"), result: ServerSelfUpdateResult })
])
export type ServerSelfUpdateProgressEvent = typeof ServerSelfUpdateProgressEvent.Type

export class ServerSelfUpdateError extends Schema.TaggedError<ServerSelfUpdateError>()(
  "ServerSelfUpdateError",
  { reason: TrimmedNonEmptyString, cause: Schema.optionalKey(OpaqueFailure) }
) {
  override get message(): string {
    return `Server update failed: ${this.reason}`
  }
}

export const ServerProviderUpdateInput = Schema.Struct({
  provider: ProviderDriverKind,
  instanceId: Schema.optionalKey(ProviderInstanceId)
})
export type ServerProviderUpdateInput = typeof ServerProviderUpdateInput.Type

/** All providers, as they are after the operation. */
export const ServerProviderUpdatedPayload = Schema.Struct({ providers: ServerProviders })
export type ServerProviderUpdatedPayload = typeof ServerProviderUpdatedPayload.Type

export class ServerProviderUpdateError extends Schema.TaggedError<ServerProviderUpdateError>()(
  "ServerProviderUpdateError",
  {
    provider: ProviderDriverKind,
    reason: TrimmedNonEmptyString,
    cause: Schema.optionalKey(OpaqueFailure)
  }
) {
  override get message(): string {
    return `Provider update failed for ${this.provider}: ${this.reason}`
  }
}

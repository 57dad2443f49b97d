import * as Schema from "effect/Schema"
import { EnvironmentId, ThreadId } from "../identifiers.ts"
import { PositiveInt, TrimmedNonEmptyString, textUpTo } from "../schema.ts"
import { PreviewAutomationOperation } from "./previewAutomation.ts"
import { PreviewTabId } from "./previewSessions.ts"

// The browser runs in a desktop client, its host. The computer sends it the agent's calls as requests on a stream,
// and the host answers each with a method call of its own.

export const PreviewAutomationClientId = textUpTo(128)
export type PreviewAutomationClientId = typeof PreviewAutomationClientId.Type

/** One connection of a host. */
export const PreviewAutomationConnectionId = textUpTo(64)
export type PreviewAutomationConnectionId = typeof PreviewAutomationConnectionId.Type

export const PreviewAutomationHostIdentity = Schema.Struct({
  clientId: PreviewAutomationClientId,
  environmentId: EnvironmentId
})
export type PreviewAutomationHostIdentity = typeof PreviewAutomationHostIdentity.Type

export const PreviewAutomationHost = Schema.Struct({
  ...PreviewAutomationHostIdentity.fields,
  supportedOperations: Schema.optionalKey(Schema.Array(PreviewAutomationOperation))
})
export type PreviewAutomationHost = typeof PreviewAutomationHost.Type

export const PreviewAutomationHostFocus = Schema.Struct({
  ...PreviewAutomationHostIdentity.fields,
  connectionId: PreviewAutomationConnectionId,
  focused: Schema.Boolean
})
export type PreviewAutomationHostFocus = typeof PreviewAutomationHostFocus.Type

export const PreviewAutomationRequest = Schema.Struct({
  requestId: TrimmedNonEmptyString,
  threadId: ThreadId,
  tabId: Schema.optionalKey(PreviewTabId),
  /** True if the agent named the tab, and did not just mean its current one. */
  tabIdExplicit: Schema.optionalKey(Schema.Boolean),
  operation: PreviewAutomationOperation,
  /** The operation's own input record. */
  input: Schema.Unknown,
  timeoutMs: PositiveInt
})
export type PreviewAutomationRequest = typeof PreviewAutomationRequest.Type

export const PreviewAutomationStreamEvent = Schema.Union([
  Schema.Struct({ type: Schema.Literal("connected"), connectionId: PreviewAutomationConnectionId }),
  Schema.Struct({
    type: Schema.Literal("request"),
    connectionId: PreviewAutomationConnectionId,
    request: PreviewAutomationRequest
  })
])
export type PreviewAutomationStreamEvent = typeof PreviewAutomationStreamEvent.Type

export const PreviewAutomationResponse = Schema.Struct({
  clientId: PreviewAutomationClientId,
  connectionId: PreviewAutomationConnectionId,
  requestId: TrimmedNonEmptyString,
  ok: Schema.Boolean,
  result: Schema.optionalKey(Schema.Unknown),
  error: Schema.optionalKey(
    Schema.Struct({
      _tag: TrimmedNonEmptyString,
      message: Schema.String,
      detail: Schema.optionalKey(Schema.Unknown)
    })
  )
})
export type PreviewAutomationResponse = typeof PreviewAutomationResponse.Type

import * as Schema from "effect/Schema"
import { EnvironmentId, ThreadId } from "../identifiers.ts"
import { ProviderInstanceId } from "../providers/providerInstances.ts"
import { NonNegativeInt, OpaqueFailure, PositiveInt, TrimmedNonEmptyString } from "../schema.ts"
import { PreviewAutomationOperation } from "./previewAutomation.ts"
import { PreviewAutomationConnectionId } from "./previewAutomationHosts.ts"
import { PreviewTabId } from "./previewSessions.ts"

const caller = {
  environmentId: EnvironmentId,
  threadId: ThreadId,
  providerSessionId: TrimmedNonEmptyString,
  providerInstanceId: ProviderInstanceId
}
const call = { operation: PreviewAutomationOperation, ...caller }

const request = {
  clientId: TrimmedNonEmptyString,
  connectionId: PreviewAutomationConnectionId,
  requestId: TrimmedNonEmptyString,
  timeoutMs: PositiveInt
}
const hostRequest = { ...call, ...request, tabId: Schema.optionalKey(PreviewTabId) }

const DetailKind = Schema.Literals(["null", "array", "object", "string", "number", "boolean"])

/** A host's failure may quote the page: only its tag, its length and its kind go on to the agent. */
const remoteFailure = {
  remoteTag: TrimmedNonEmptyString,
  remoteMessageLength: NonNegativeInt,
  remoteDetailKind: Schema.optionalKey(DetailKind),
  cause: OpaqueFailure
}
const possibleRemoteFailure = {
  remoteTag: Schema.optionalKey(TrimmedNonEmptyString),
  remoteMessageLength: Schema.optionalKey(NonNegativeInt),
  remoteDetailKind: Schema.optionalKey(DetailKind),
  cause: Schema.optionalKey(OpaqueFailure)
}
const failedRequest = { ...hostRequest, ...remoteFailure }

const recording = { threadId: ThreadId, cause: Schema.optionalKey(OpaqueFailure) }

export class PreviewAutomationRecordingTransferError extends Schema.TaggedError<PreviewAutomationRecordingTransferError>()(
  "PreviewAutomationRecordingTransferError",
  recording
) {
  override get message() {
    return "Preview recording could not be saved to the agent environment. The saved copy remains on the desktop."
  }
}

export class PreviewAutomationRecordingDesktopUpdateRequiredError extends Schema.TaggedError<PreviewAutomationRecordingDesktopUpdateRequiredError>()(
  "PreviewAutomationRecordingDesktopUpdateRequiredError",
  recording
) {
  override get message() {
    return "Update the desktop app to transfer recordings. The recording remains on the desktop."
  }
}

export class PreviewAutomationRecordingTooLargeError extends Schema.TaggedError<PreviewAutomationRecordingTooLargeError>()(
  "PreviewAutomationRecordingTooLargeError",
  recording
) {
  override get message() {
    return "The recording exceeds 50 MiB. The saved copy remains on the desktop."
  }
}

export class PreviewAutomationRecordingDeadlineExpiredError extends Schema.TaggedError<PreviewAutomationRecordingDeadlineExpiredError>()(
  "PreviewAutomationRecordingDeadlineExpiredError",
  recording
) {
  override get message() {
    return "The recording transfer deadline expired. The saved copy remains on the desktop."
  }
}

export class PreviewAutomationUnavailableError extends Schema.TaggedError<PreviewAutomationUnavailableError>()(
  "PreviewAutomationUnavailableError",
  { capability: Schema.Literal("preview"), ...caller }
) {
  override get message() {
    return `MCP credential does not grant the ${this.capability} capability.`
  }
}

/** An error of the agent's other tools. No method of the preview answers with it. */
export class McpCapabilityUnavailableError extends Schema.TaggedError<McpCapabilityUnavailableError>()(
  "McpCapabilityUnavailableError",
  { capability: TrimmedNonEmptyString, ...caller }
) {
  override get message() {
    return `MCP credential does not grant the ${this.capability} capability.`
  }
}

export class PreviewAutomationNoAvailableHostError extends Schema.TaggedError<PreviewAutomationNoAvailableHostError>()(
  "PreviewAutomationNoAvailableHostError",
  {
    ...call,
    clientId: Schema.optionalKey(request.clientId),
    connectionId: Schema.optionalKey(request.connectionId),
    requestId: Schema.optionalKey(request.requestId),
    tabId: hostRequest.tabId,
    timeoutMs: Schema.optionalKey(request.timeoutMs),
    ...possibleRemoteFailure
  }
) {
  override get message() {
    return `No preview automation host is available for ${this.operation} in environment ${this.environmentId}.`
  }
}

export class PreviewAutomationUnsupportedClientError extends Schema.TaggedError<PreviewAutomationUnsupportedClientError>()(
  "PreviewAutomationUnsupportedClientError",
  failedRequest
) {
  override get message() {
    return `Preview automation client ${this.clientId} does not support ${this.operation}.`
  }
}

export class PreviewAutomationTabNotFoundError extends Schema.TaggedError<PreviewAutomationTabNotFoundError>()(
  "PreviewAutomationTabNotFoundError",
  failedRequest
) {
  override get message() {
    return this.tabId === undefined
      ? `No active preview tab was found for ${this.operation}.`
      : `Preview tab ${this.tabId} was not found for ${this.operation}.`
  }
}

export class PreviewAutomationTimeoutError extends Schema.TaggedError<PreviewAutomationTimeoutError>()(
  "PreviewAutomationTimeoutError",
  { ...hostRequest, ...possibleRemoteFailure }
) {
  override get message() {
    return `Preview automation ${this.operation} timed out after ${this.timeoutMs}ms.`
  }
}

export class PreviewAutomationControlInterruptedError extends Schema.TaggedError<PreviewAutomationControlInterruptedError>()(
  "PreviewAutomationControlInterruptedError",
  failedRequest
) {
  override get message() {
    return `Preview automation ${this.operation} was interrupted on client ${this.clientId}.`
  }
}

export class PreviewAutomationExecutionError extends Schema.TaggedError<PreviewAutomationExecutionError>()(
  "PreviewAutomationExecutionError",
  failedRequest
) {
  override get message() {
    return `Preview automation ${this.operation} failed on client ${this.clientId}.`
  }
}

export class PreviewAutomationInvalidSelectorError extends Schema.TaggedError<PreviewAutomationInvalidSelectorError>()(
  "PreviewAutomationInvalidSelectorError",
  {
    ...failedRequest,
    selectorKind: Schema.optionalKey(Schema.Literals(["locator", "selector"])),
    selectorLength: Schema.optionalKey(NonNegativeInt)
  }
) {
  override get message() {
    const selector =
      this.selectorKind === undefined || this.selectorLength === undefined
        ? "selector"
        : `${this.selectorKind} (${this.selectorLength} characters)`
    return `Preview automation ${this.operation} received an invalid ${selector}.`
  }
}

export class PreviewAutomationTargetNotEditableError extends Schema.TaggedError<PreviewAutomationTargetNotEditableError>()(
  "PreviewAutomationTargetNotEditableError",
  {
    ...failedRequest,
    selectorKind: Schema.optionalKey(Schema.Literals(["focused-element", "locator", "selector"])),
    selectorLength: Schema.optionalKey(NonNegativeInt)
  }
) {
  override get message() {
    return `Preview automation ${this.operation} requires an editable ${this.target}.`
  }

  private get target() {
    if (this.selectorKind === "focused-element") return "focused element"
    return this.selectorKind === undefined || this.selectorLength === undefined
      ? "target"
      : `${this.selectorKind} (${this.selectorLength} characters)`
  }
}

export class PreviewAutomationResultTooLargeError extends Schema.TaggedError<PreviewAutomationResultTooLargeError>()(
  "PreviewAutomationResultTooLargeError",
  { ...failedRequest, maximumBytes: Schema.optionalKey(PositiveInt) }
) {
  override get message() {
    const size =
      this.maximumBytes === undefined ? "that is too large" : `larger than ${this.maximumBytes} bytes`
    return `Preview automation ${this.operation} produced a result ${size}.`
  }
}

export class PreviewAutomationClientDisconnectedError extends Schema.TaggedError<PreviewAutomationClientDisconnectedError>()(
  "PreviewAutomationClientDisconnectedError",
  hostRequest
) {
  override get message() {
    return `Preview automation client ${this.clientId} disconnected during ${this.operation}.`
  }
}

export class PreviewAutomationRequestQueueClosedError extends Schema.TaggedError<PreviewAutomationRequestQueueClosedError>()(
  "PreviewAutomationRequestQueueClosedError",
  hostRequest
) {
  override get message() {
    return `Preview automation client ${this.clientId} stopped accepting ${this.operation} requests.`
  }
}

export class PreviewAutomationRemoteUnavailableError extends Schema.TaggedError<PreviewAutomationRemoteUnavailableError>()(
  "PreviewAutomationRemoteUnavailableError",
  failedRequest
) {
  override get message() {
    return `Preview automation ${this.operation} is unavailable on client ${this.clientId}.`
  }
}

export class PreviewAutomationMalformedResponseError extends Schema.TaggedError<PreviewAutomationMalformedResponseError>()(
  "PreviewAutomationMalformedResponseError",
  hostRequest
) {
  override get message() {
    return `Preview automation client ${this.clientId} returned a malformed response for ${this.operation}.`
  }
}

export const PreviewAutomationError = Schema.Union([
  PreviewAutomationRecordingTransferError,
  PreviewAutomationRecordingDesktopUpdateRequiredError,
  PreviewAutomationRecordingTooLargeError,
  PreviewAutomationRecordingDeadlineExpiredError,
  PreviewAutomationUnavailableError,
  PreviewAutomationNoAvailableHostError,
  PreviewAutomationUnsupportedClientError,
  PreviewAutomationTabNotFoundError,
  PreviewAutomationTimeoutError,
  PreviewAutomationControlInterruptedError,
  PreviewAutomationExecutionError,
  PreviewAutomationInvalidSelectorError,
  PreviewAutomationTargetNotEditableError,
  PreviewAutomationResultTooLargeError,
  PreviewAutomationClientDisconnectedError,
  PreviewAutomationRequestQueueClosedError,
  PreviewAutomationRemoteUnavailableError,
  PreviewAutomationMalformedResponseError
])
export type PreviewAutomationError = typeof PreviewAutomationError.Type

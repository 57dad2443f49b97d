import type { EnvironmentHttpCommonError } from "@quarnix/contracts/environment/environmentHttpErrors"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { EnvironmentRequestFailure } from "../authorization/environmentRequest.ts"
import {
  ConnectionBlockedError,
  type ConnectionBlockedReason,
  type ConnectionError,
  ConnectionTransientError,
  type ConnectionTransientReason,
  NETWORK_BLOCKING_HINT
} from "./errors.ts"

export const profileMissingError = (connectionId: string) =>
  new ConnectionBlockedError({
    reason: "configuration",
    detail: `Connection profile ${connectionId} is unavailable.`
  })

export const credentialMissingError = (connectionId: string) =>
  new ConnectionBlockedError({
    reason: "authentication",
    detail: `Connection credential ${connectionId} is unavailable.`
  })

export const environmentMismatchError = (ids: {
  readonly expected: EnvironmentId
  readonly actual: EnvironmentId
}) =>
  new ConnectionBlockedError({
    reason: "configuration",
    detail: `Connected environment ${ids.actual} does not match ${ids.expected}.`
  })

const blocked = (reason: ConnectionBlockedReason, detail: string, traceId: string) =>
  new ConnectionBlockedError({ reason, detail, traceId })

const transient = (reason: ConnectionTransientReason, detail: string) =>
  new ConnectionTransientError({ reason, detail })

/**
 * What a failed request to a computer means for the connection: blocked where only the user or the computer's
 * owner can change it, transient where it may pass. The computer's own reason does not reach the user.
 */
export const mapRemoteEnvironmentError = (
  error: EnvironmentHttpCommonError | EnvironmentRequestFailure,
  connectionMethod: "direct" | "ssh" | "relay" = "direct"
): ConnectionError => {
  const hint = connectionMethod === "relay" ? ` ${NETWORK_BLOCKING_HINT}` : ""
  switch (error._tag) {
    case "EnvironmentAuthInvalidError":
      return blocked("authentication", "The environment credential is invalid.", error.traceId)
    case "EnvironmentScopeRequiredError":
    case "EnvironmentOperationForbiddenError":
      return blocked(
        "permission",
        "The environment credential does not grant the required access.",
        error.traceId
      )
    case "EnvironmentRequestInvalidError":
      return blocked("configuration", "The environment rejected the authentication request.", error.traceId)
    case "EnvironmentResourceNotFoundError":
      return blocked("configuration", "The environment endpoint could not be found.", error.traceId)
    case "EnvironmentInternalError":
      return new ConnectionTransientError({
        reason: "remote-unavailable",
        detail: "The environment could not authorize the connection.",
        traceId: error.traceId
      })
    case "RemoteEnvironmentAuthTimeoutError":
      return transient("timeout", error.message + hint)
    case "RemoteEnvironmentAuthFetchError":
      return transient("network", error.message + hint)
    case "RemoteEnvironmentAuthInvalidJsonError":
    case "RemoteEnvironmentAuthUndeclaredStatusError":
      return transient("remote-unavailable", error.message)
  }
}

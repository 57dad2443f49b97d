import type { DpopFailureReason } from "@quarnix/contracts/clients"
import type { EnvironmentHttpCommonError } from "@quarnix/contracts/environment/environmentHttpErrors"
import type { RelayProtectedError } from "@quarnix/contracts/relay/relayErrors"
import type { EnvironmentRequestFailure } from "../authorization/environmentRequest.ts"
import { mapRemoteEnvironmentError } from "../connection/errorMapping.ts"
import {
  ConnectionBlockedError,
  type ConnectionError,
  ConnectionTransientError
} from "../connection/errors.ts"
import type { ManagedRelayClientError, ManagedRelayDpopProofCreationError } from "./managedRelayErrors.ts"

const DPOP_FAILURES: Readonly<Record<DpopFailureReason, string>> = {
  time_window: "The date and time of this device and the other end differ.",
  key_mismatch: "The credential belongs to another key.",
  request_mismatch: "The proof was made for another request.",
  token_mismatch: "The proof was made for another credential.",
  replay: "The proof was used before.",
  invalid_proof: "The proof could not be read."
}

const dpopFailureMessage = (sentence: string, reason: DpopFailureReason | undefined): string =>
  reason === undefined ? sentence : `${sentence} ${DPOP_FAILURES[reason]}`

/** What a request with a bound token means for the connection. */
export const mapRemoteDpopEnvironmentError = (
  error: EnvironmentHttpCommonError | EnvironmentRequestFailure
): ConnectionError =>
  error._tag === "EnvironmentAuthInvalidError" && error.reason === "invalid_credential"
    ? new ConnectionBlockedError({
        reason: "authentication",
        detail: dpopFailureMessage("The environment credential is invalid.", error.dpopFailureReason),
        traceId: error.traceId
      })
    : mapRemoteEnvironmentError(error, "relay")

const mapRelayError = (error: RelayProtectedError): ConnectionError => {
  const details = {
    detail:
      error._tag === "RelayAuthInvalidError"
        ? dpopFailureMessage(`${error.message}.`, error.dpopFailureReason)
        : `${error.message}.`,
    traceId: error.traceId
  }
  switch (error._tag) {
    case "RelayAuthInvalidError":
    case "RelayEnvironmentLinkProofExpiredError":
    case "RelayAgentActivityPublishProofExpiredError":
    case "RelayAgentActivityPublishProofInvalidError":
      return new ConnectionBlockedError({ reason: "authentication", ...details })
    case "RelayEnvironmentConnectNotAuthorizedError":
    case "RelayEnvironmentLinkProofInvalidError":
    case "RelayEnvironmentLinkLimitExceededError":
      return new ConnectionBlockedError({ reason: "permission", ...details })
    case "RelayEnvironmentEndpointTimedOutError":
      return new ConnectionTransientError({ reason: "timeout", ...details })
    case "RelayEnvironmentEndpointUnavailableError":
    case "RelayEnvironmentLinkUnavailableError":
      return new ConnectionTransientError({ reason: "endpoint-unavailable", ...details })
    case "RelayEnvironmentLinkFailedError":
    case "RelayInternalError":
      return new ConnectionTransientError({ reason: "relay-unavailable", ...details })
  }
}

/** What a failed request to the relay means for the connection. */
export const mapManagedRelayError = (
  error: ManagedRelayClientError | ManagedRelayDpopProofCreationError
): ConnectionError => {
  const { message: detail } = error
  switch (error._tag) {
    case "ManagedRelayRequestFailedError":
      if (error.relayError !== undefined) return mapRelayError(error.relayError)
      return new ConnectionTransientError({
        reason: "relay-unavailable",
        detail,
        ...(error.traceId !== undefined && { traceId: error.traceId })
      })
    case "ManagedRelayRequestTimeoutError":
      return new ConnectionTransientError({ reason: "timeout", detail })
    case "ManagedRelayUrlInvalidError":
      return new ConnectionBlockedError({ reason: "configuration", detail })
    case "ManagedRelayAccessTokenScopesUnexpectedError":
      return new ConnectionBlockedError({ reason: "permission", detail })
    case "ManagedRelayDpopKeyLoadError":
    case "ManagedRelayDpopProofCreationError":
    case "ManagedRelayTokenProofCreationError":
    case "ManagedRelayRequestProofCreationError":
      return new ConnectionBlockedError({ reason: "authentication", detail })
  }
}

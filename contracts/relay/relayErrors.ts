import * as Schema from "effect/Schema"
import { DpopFailureReason } from "../clients.ts"
import { TrimmedNonEmptyString } from "../schema.ts"

/** Every error names the relay's trace of the request that failed. */
const traceId = TrimmedNonEmptyString

export const RelayAuthInvalidReason = Schema.Literals([
  "missing_bearer",
  "invalid_bearer",
  "invalid_dpop",
  "not_authorized"
])
export type RelayAuthInvalidReason = typeof RelayAuthInvalidReason.Type

export const RelayDpopFailureReason = DpopFailureReason
export type RelayDpopFailureReason = typeof RelayDpopFailureReason.Type

export class RelayAuthInvalidError extends Schema.TaggedError<RelayAuthInvalidError>()(
  "RelayAuthInvalidError",
  {
    code: Schema.tag("auth_invalid"),
    reason: RelayAuthInvalidReason,
    dpopFailureReason: Schema.optionalKey(RelayDpopFailureReason),
    traceId
  },
  { httpApiStatus: 401 }
) {
  override get message() {
    return `Relay authentication failed: ${this.reason}`
  }
}

export class RelayEnvironmentLinkProofExpiredError extends Schema.TaggedError<RelayEnvironmentLinkProofExpiredError>()(
  "RelayEnvironmentLinkProofExpiredError",
  { code: Schema.tag("environment_link_proof_expired"), traceId },
  { httpApiStatus: 401 }
) {
  override get message() {
    return "Relay environment link proof expired"
  }
}

export const RelayEnvironmentLinkProofInvalidReason = Schema.Literals([
  "invalid_signature_or_scope",
  "descriptor_mismatch",
  "replayed_nonce",
  "challenge_invalid",
  "origin_not_allowed",
  "endpoint_not_secure"
])
export type RelayEnvironmentLinkProofInvalidReason = typeof RelayEnvironmentLinkProofInvalidReason.Type

export class RelayEnvironmentLinkProofInvalidError extends Schema.TaggedError<RelayEnvironmentLinkProofInvalidError>()(
  "RelayEnvironmentLinkProofInvalidError",
  {
    code: Schema.tag("environment_link_proof_invalid"),
    reason: RelayEnvironmentLinkProofInvalidReason,
    traceId
  },
  { httpApiStatus: 400 }
) {
  override get message() {
    return `Relay environment link proof is invalid: ${this.reason}`
  }
}

export const RelayEnvironmentConnectNotAuthorizedReason = Schema.Literals([
  "client_proof_key_thumbprint_missing",
  "environment_link_not_found",
  "endpoint_provider_not_managed",
  "managed_endpoint_allocation_not_found",
  "managed_endpoint_base_domain_not_configured",
  "managed_endpoint_allocation_not_ready",
  "managed_endpoint_hostname_invalid",
  "managed_endpoint_mismatch"
])
export type RelayEnvironmentConnectNotAuthorizedReason =
  typeof RelayEnvironmentConnectNotAuthorizedReason.Type

export class RelayEnvironmentConnectNotAuthorizedError extends Schema.TaggedError<RelayEnvironmentConnectNotAuthorizedError>()(
  "RelayEnvironmentConnectNotAuthorizedError",
  {
    code: Schema.tag("environment_connect_not_authorized"),
    reason: Schema.optionalKey(RelayEnvironmentConnectNotAuthorizedReason),
    traceId
  },
  { httpApiStatus: 403 }
) {
  override get message() {
    const text = "Relay environment connection is not authorized"
    return this.reason === undefined ? text : `${text}: ${this.reason}`
  }
}

export const RelayEnvironmentEndpointUnavailableReason = Schema.Literals([
  "endpoint_request_failed",
  "endpoint_response_invalid"
])
export type RelayEnvironmentEndpointUnavailableReason = typeof RelayEnvironmentEndpointUnavailableReason.Type

export class RelayEnvironmentEndpointUnavailableError extends Schema.TaggedError<RelayEnvironmentEndpointUnavailableError>()(
  "RelayEnvironmentEndpointUnavailableError",
  {
    code: Schema.tag("environment_endpoint_unavailable"),
    reason: RelayEnvironmentEndpointUnavailableReason,
    traceId
  },
  { httpApiStatus: 502 }
) {
  override get message() {
    return `Relay environment endpoint is unavailable: ${this.reason}`
  }
}

export class RelayEnvironmentEndpointTimedOutError extends Schema.TaggedError<RelayEnvironmentEndpointTimedOutError>()(
  "RelayEnvironmentEndpointTimedOutError",
  { code: Schema.tag("environment_endpoint_timed_out"), traceId },
  { httpApiStatus: 504 }
) {
  override get message() {
    return "Relay environment endpoint request timed out"
  }
}

export const RelayEnvironmentLinkFailedReason = Schema.Literals([
  "link_persistence_failed",
  "credential_persistence_failed",
  "replay_persistence_failed",
  "internal_error"
])
export type RelayEnvironmentLinkFailedReason = typeof RelayEnvironmentLinkFailedReason.Type

export class RelayEnvironmentLinkFailedError extends Schema.TaggedError<RelayEnvironmentLinkFailedError>()(
  "RelayEnvironmentLinkFailedError",
  { code: Schema.tag("environment_link_failed"), reason: RelayEnvironmentLinkFailedReason, traceId },
  { httpApiStatus: 500 }
) {
  override get message() {
    return `Relay environment link failed: ${this.reason}`
  }
}

export const RelayEnvironmentLinkUnavailableReason = Schema.Literals([
  "managed_endpoint_not_configured",
  "managed_endpoint_provisioning_failed"
])
export type RelayEnvironmentLinkUnavailableReason = typeof RelayEnvironmentLinkUnavailableReason.Type

export class RelayEnvironmentLinkUnavailableError extends Schema.TaggedError<RelayEnvironmentLinkUnavailableError>()(
  "RelayEnvironmentLinkUnavailableError",
  {
    code: Schema.tag("environment_link_unavailable"),
    reason: RelayEnvironmentLinkUnavailableReason,
    traceId
  },
  { httpApiStatus: 503 }
) {
  override get message() {
    return `Relay environment link is unavailable: ${this.reason}`
  }
}

export class RelayEnvironmentLinkLimitExceededError extends Schema.TaggedError<RelayEnvironmentLinkLimitExceededError>()(
  "RelayEnvironmentLinkLimitExceededError",
  { code: Schema.tag("environment_link_limit_exceeded"), maxTunnels: Schema.Finite, traceId },
  { httpApiStatus: 403 }
) {
  override get message() {
    return `Relay managed tunnel limit reached: this account allows at most ${this.maxTunnels} tunnels`
  }
}

export class RelayAgentActivityPublishProofExpiredError extends Schema.TaggedError<RelayAgentActivityPublishProofExpiredError>()(
  "RelayAgentActivityPublishProofExpiredError",
  { code: Schema.tag("agent_activity_publish_proof_expired"), traceId },
  { httpApiStatus: 401 }
) {
  override get message() {
    return "Relay agent activity publish proof expired"
  }
}

export const RelayAgentActivityPublishProofInvalidReason = Schema.Literals([
  "invalid_signature_or_payload",
  "replayed_nonce"
])
export type RelayAgentActivityPublishProofInvalidReason =
  typeof RelayAgentActivityPublishProofInvalidReason.Type

export class RelayAgentActivityPublishProofInvalidError extends Schema.TaggedError<RelayAgentActivityPublishProofInvalidError>()(
  "RelayAgentActivityPublishProofInvalidError",
  {
    code: Schema.tag("agent_activity_publish_proof_invalid"),
    reason: RelayAgentActivityPublishProofInvalidReason,
    traceId
  },
  { httpApiStatus: 401 }
) {
  override get message() {
    return `Relay agent activity publish proof is invalid: ${this.reason}`
  }
}

export const RelayInternalErrorReason = Schema.Literals([
  "database_unavailable",
  "persistence_failed",
  "upstream_unavailable",
  "internal_error"
])
export type RelayInternalErrorReason = typeof RelayInternalErrorReason.Type

export class RelayInternalError extends Schema.TaggedError<RelayInternalError>()(
  "RelayInternalError",
  { code: Schema.tag("internal_error"), reason: RelayInternalErrorReason, traceId },
  { httpApiStatus: 500 }
) {
  override get message() {
    return `Relay internal error: ${this.reason}`
  }
}

/** Any error that the relay answers. */
export const RelayProtectedError = Schema.Union([
  RelayAuthInvalidError,
  RelayEnvironmentLinkProofExpiredError,
  RelayEnvironmentLinkProofInvalidError,
  RelayEnvironmentConnectNotAuthorizedError,
  RelayEnvironmentEndpointUnavailableError,
  RelayEnvironmentEndpointTimedOutError,
  RelayEnvironmentLinkFailedError,
  RelayEnvironmentLinkUnavailableError,
  RelayEnvironmentLinkLimitExceededError,
  RelayAgentActivityPublishProofExpiredError,
  RelayAgentActivityPublishProofInvalidError,
  RelayInternalError
])
export type RelayProtectedError = typeof RelayProtectedError.Type

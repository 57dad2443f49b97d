import { RelayDpopAccessTokenScope } from "@quarnix/contracts/relay/relayAccess"
import { RelayProtectedError } from "@quarnix/contracts/relay/relayErrors"
import { OpaqueFailure } from "@quarnix/contracts/schema"
import * as Schema from "effect/Schema"
import { NETWORK_BLOCKING_HINT } from "../connection/errors.ts"

/** Every request to the relay: what it does, and what it is called. */
export const RELAY_REQUESTS = {
  exchangeAccessToken: ["exchange relay DPoP access token", "Relay DPoP access token exchange"],
  listEnvironments: ["list relay-managed environments", "Relay environment listing"],
  listDevices: ["list relay client devices", "Relay client device listing"],
  createEnvironmentLinkChallenge: [
    "create relay environment link challenge",
    "Relay environment link challenge"
  ],
  linkEnvironment: ["link relay environment", "Relay environment linking"],
  unlinkEnvironment: ["unlink relay environment", "Relay environment unlinking"],
  getEnvironmentStatus: ["get relay environment status", "Relay environment status request"],
  connectEnvironment: ["connect relay environment", "Relay environment connection"],
  registerDevice: ["register relay mobile device", "Relay mobile device registration"],
  unregisterDevice: ["unregister relay mobile device", "Relay mobile device unregistration"],
  registerLiveActivity: ["register relay live activity", "Relay Live Activity registration"],
  getAgentActivitySnapshot: ["read relay agent activity snapshot", "Relay agent activity snapshot"]
} as const
export type RelayRequest = keyof typeof RELAY_REQUESTS

const names = Object.values(RELAY_REQUESTS)
const ManagedRelayRequestAction = Schema.Literals(names.map(([action]) => action))
const ManagedRelayRequestActivity = Schema.Literals(names.map(([, activity]) => activity))

const proofOf = { method: Schema.String, url: Schema.String, cause: OpaqueFailure }

export class ManagedRelayDpopKeyLoadError extends Schema.TaggedError<ManagedRelayDpopKeyLoadError>()(
  "ManagedRelayDpopKeyLoadError",
  { keyStore: Schema.Literals(["secure-storage", "indexed-db"]), cause: OpaqueFailure }
) {
  override readonly message = "Could not load relay DPoP proof key."
}

export class ManagedRelayDpopProofCreationError extends Schema.TaggedError<ManagedRelayDpopProofCreationError>()(
  "ManagedRelayDpopProofCreationError",
  proofOf
) {
  override get message() {
    return `Could not create the relay DPoP proof for ${this.method} ${this.url}.`
  }
}

export type ManagedRelayDpopSignerError = ManagedRelayDpopKeyLoadError | ManagedRelayDpopProofCreationError

export class ManagedRelayTokenProofCreationError extends Schema.TaggedError<ManagedRelayTokenProofCreationError>()(
  "ManagedRelayTokenProofCreationError",
  proofOf
) {
  override readonly message = "Could not create relay token DPoP proof."
}

export class ManagedRelayRequestProofCreationError extends Schema.TaggedError<ManagedRelayRequestProofCreationError>()(
  "ManagedRelayRequestProofCreationError",
  proofOf
) {
  override readonly message = "Could not create relay request DPoP proof."
}

export class ManagedRelayRequestTimeoutError extends Schema.TaggedError<ManagedRelayRequestTimeoutError>()(
  "ManagedRelayRequestTimeoutError",
  {
    activity: ManagedRelayRequestActivity,
    timeoutMs: Schema.Number,
    traceId: Schema.NullOr(Schema.String)
  }
) {
  override get message() {
    return `${this.activity} timed out. ${NETWORK_BLOCKING_HINT}`
  }
}

export class ManagedRelayUrlInvalidError extends Schema.TaggedError<ManagedRelayUrlInvalidError>()(
  "ManagedRelayUrlInvalidError",
  { relayUrl: Schema.String }
) {
  override readonly message = "Relay URL must be a secure absolute HTTPS origin."
}

export class ManagedRelayRequestFailedError extends Schema.TaggedError<ManagedRelayRequestFailedError>()(
  "ManagedRelayRequestFailedError",
  {
    action: ManagedRelayRequestAction,
    /** True if no answer came. */
    transportFailed: Schema.optionalKey(Schema.Boolean),
    cause: OpaqueFailure,
    relayError: Schema.optionalKey(RelayProtectedError),
    traceId: Schema.optionalKey(Schema.String)
  }
) {
  override get message() {
    const sentence = `Could not ${this.action}.`
    return this.transportFailed === true ? `${sentence} ${NETWORK_BLOCKING_HINT}` : sentence
  }
}

export class ManagedRelayAccessTokenScopesUnexpectedError extends Schema.TaggedError<ManagedRelayAccessTokenScopesUnexpectedError>()(
  "ManagedRelayAccessTokenScopesUnexpectedError",
  { requestedScopes: Schema.Array(RelayDpopAccessTokenScope), grantedScope: Schema.String }
) {
  override readonly message = "Relay granted unexpected DPoP access token scopes."
}

export type ManagedRelayClientError =
  | ManagedRelayUrlInvalidError
  | ManagedRelayRequestFailedError
  | ManagedRelayRequestTimeoutError
  | ManagedRelayAccessTokenScopesUnexpectedError
  | ManagedRelayDpopKeyLoadError
  | ManagedRelayTokenProofCreationError
  | ManagedRelayRequestProofCreationError

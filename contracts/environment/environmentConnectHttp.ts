import * as HttpApiEndpoint from "effect/http-api/HttpApiEndpoint"
import * as HttpApiGroup from "effect/http-api/HttpApiGroup"
import * as Schema from "effect/Schema"
import {
  RelayCloudEnvironmentHealthRequest,
  RelayCloudMintCredentialRequest,
  RelayEnvironmentHealthResponse,
  RelayEnvironmentMintResponse
} from "../relay/environmentCredentials.ts"
import {
  RelayEnvironmentConfigRequest,
  RelayEnvironmentLinkProof,
  RelayLinkProofRequest
} from "../relay/environmentLinks.ts"
import { CredentialHeaders, EnvironmentAuthenticatedAuth } from "./environmentHttpAuth.ts"
import { EnvironmentScopeRequiredError } from "./environmentHttpErrors.ts"

export class EnvironmentHttpBadRequestError extends Schema.TaggedError<EnvironmentHttpBadRequestError>()(
  "EnvironmentHttpBadRequestError",
  { message: Schema.String },
  { httpApiStatus: 400 }
) {}

export class EnvironmentHttpUnauthorizedError extends Schema.TaggedError<EnvironmentHttpUnauthorizedError>()(
  "EnvironmentHttpUnauthorizedError",
  { message: Schema.String },
  { httpApiStatus: 401 }
) {}

export class EnvironmentHttpForbiddenError extends Schema.TaggedError<EnvironmentHttpForbiddenError>()(
  "EnvironmentHttpForbiddenError",
  { message: Schema.String },
  { httpApiStatus: 403 }
) {}

export class EnvironmentHttpConflictError extends Schema.TaggedError<EnvironmentHttpConflictError>()(
  "EnvironmentHttpConflictError",
  { message: Schema.String },
  { httpApiStatus: 409 }
) {}

export class EnvironmentHttpInternalServerError extends Schema.TaggedError<EnvironmentHttpInternalServerError>()(
  "EnvironmentHttpInternalServerError",
  { message: Schema.String },
  { httpApiStatus: 500 }
) {}

/** The computer took the configuration, but its public address cannot be brought up. */
export class EnvironmentCloudEndpointUnavailableError extends Schema.TaggedError<EnvironmentCloudEndpointUnavailableError>()(
  "EnvironmentCloudEndpointUnavailableError",
  { message: Schema.String, endpointRuntimeStatus: Schema.Json },
  { httpApiStatus: 503 }
) {}

const connectErrors = [
  EnvironmentHttpBadRequestError,
  EnvironmentHttpUnauthorizedError,
  EnvironmentHttpForbiddenError,
  EnvironmentHttpConflictError,
  EnvironmentHttpInternalServerError,
  EnvironmentScopeRequiredError
] as const

export const EnvironmentCloudRelayConfigResult = Schema.Struct({
  ok: Schema.Boolean,
  /** The state of the computer's public address, in a form that the computer chooses. */
  endpointRuntimeStatus: Schema.Json
})
export type EnvironmentCloudRelayConfigResult = typeof EnvironmentCloudRelayConfigResult.Type

/** The computer's link with a cloud account. */
export const EnvironmentCloudLinkStateResult = Schema.Struct({
  linked: Schema.Boolean,
  cloudUserId: Schema.NullOr(Schema.String),
  relayUrl: Schema.NullOr(Schema.String),
  relayIssuer: Schema.NullOr(Schema.String),
  managedTunnelActive: Schema.optionalKey(Schema.Boolean),
  publishAgentActivity: Schema.Boolean
})
export type EnvironmentCloudLinkStateResult = typeof EnvironmentCloudLinkStateResult.Type

export const EnvironmentCloudPreferencesRequest = Schema.Struct({ publishAgentActivity: Schema.Boolean })
export type EnvironmentCloudPreferencesRequest = typeof EnvironmentCloudPreferencesRequest.Type

export const EnvironmentConnectHttpApi = HttpApiGroup.make("connect").add(
  HttpApiEndpoint.post("linkProof", "/api/connect/link-proof", {
    headers: CredentialHeaders,
    payload: RelayLinkProofRequest,
    success: RelayEnvironmentLinkProof,
    error: connectErrors
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.post("relayConfig", "/api/connect/relay-config", {
    headers: CredentialHeaders,
    payload: RelayEnvironmentConfigRequest,
    success: EnvironmentCloudRelayConfigResult,
    error: [...connectErrors, EnvironmentCloudEndpointUnavailableError]
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.get("linkState", "/api/connect/link-state", {
    headers: CredentialHeaders,
    success: EnvironmentCloudLinkStateResult,
    error: connectErrors
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.post("unlink", "/api/connect/unlink", {
    headers: CredentialHeaders,
    success: EnvironmentCloudRelayConfigResult,
    error: connectErrors
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.post("preferences", "/api/connect/preferences", {
    headers: CredentialHeaders,
    payload: EnvironmentCloudPreferencesRequest,
    success: EnvironmentCloudLinkStateResult,
    error: connectErrors
  }).middleware(EnvironmentAuthenticatedAuth),
  // The relay calls the rest. Its signed proof in the body is the only credential: verify it before anything else.
  HttpApiEndpoint.post("health", "/api/orvel-connect/health", {
    payload: RelayCloudEnvironmentHealthRequest,
    success: RelayEnvironmentHealthResponse,
    error: connectErrors
  }),
  HttpApiEndpoint.post("mintCredential", "/api/connect/mint-credential", {
    payload: RelayCloudMintCredentialRequest,
    success: RelayEnvironmentMintResponse,
    error: connectErrors
  }),
  HttpApiEndpoint.post("orvelMintCredential", "/api/orvel-connect/mint-credential", {
    payload: RelayCloudMintCredentialRequest,
    success: RelayEnvironmentMintResponse,
    error: connectErrors
  })
)

import * as HttpApiEndpoint from "effect/http-api/HttpApiEndpoint"
import * as HttpApiGroup from "effect/http-api/HttpApiGroup"
import * as HttpApiSchema from "effect/http-api/HttpApiSchema"
import * as Schema from "effect/Schema"
import {
  AuthAccessTokenResult,
  AuthBrowserSessionRequest,
  AuthBrowserSessionResult,
  AuthClientSession,
  AuthCreatePairingCredentialInput,
  AuthPairingCredentialResult,
  AuthPairingLink,
  AuthRevokeClientSessionInput,
  AuthRevokePairingLinkInput,
  AuthSessionState,
  AuthTokenExchangeRequest,
  AuthWebSocketTicketResult
} from "./authorization.ts"
import { ExecutionEnvironmentDescriptor } from "./environmentDescriptor.ts"
import { CredentialHeaders, DpopProofHeader, EnvironmentAuthenticatedAuth } from "./environmentHttpAuth.ts"
import {
  EnvironmentAuthInvalidError,
  EnvironmentInternalError,
  EnvironmentOperationForbiddenError,
  EnvironmentRequestInvalidError,
  EnvironmentScopeRequiredError
} from "./environmentHttpErrors.ts"

export const AuthPairingLinkRevokeResult = Schema.Struct({ revoked: Schema.Boolean })
export type AuthPairingLinkRevokeResult = typeof AuthPairingLinkRevokeResult.Type

export const AuthClientSessionRevokeResult = Schema.Struct({ revoked: Schema.Boolean })
export type AuthClientSessionRevokeResult = typeof AuthClientSessionRevokeResult.Type

export const AuthOtherClientSessionsRevokeResult = Schema.Struct({ revokedCount: Schema.Finite })
export type AuthOtherClientSessionsRevokeResult = typeof AuthOtherClientSessionsRevokeResult.Type

/** What a computer tells everyone: who it is and what it can do. */
export const EnvironmentMetadataHttpApi = HttpApiGroup.make("metadata").add(
  HttpApiEndpoint.get("descriptor", "/.well-known/orvel/environment", {
    success: ExecutionEnvironmentDescriptor
  })
)

const accessManagementErrors = [EnvironmentScopeRequiredError, EnvironmentInternalError] as const

export const EnvironmentAuthHttpApi = HttpApiGroup.make("auth").add(
  // This route also answers without a credential, and says then that the caller is not authenticated.
  HttpApiEndpoint.get("session", "/api/auth/session", {
    headers: CredentialHeaders,
    success: AuthSessionState,
    error: EnvironmentInternalError
  }),
  HttpApiEndpoint.post("browserSession", "/api/auth/browser-session", {
    payload: AuthBrowserSessionRequest,
    success: AuthBrowserSessionResult,
    error: [EnvironmentAuthInvalidError, EnvironmentInternalError]
  }),
  // With a DPoP proof in the header, the new token is bound to the key of that proof.
  HttpApiEndpoint.post("token", "/oauth/token", {
    headers: DpopProofHeader,
    payload: AuthTokenExchangeRequest.pipe(HttpApiSchema.asFormUrlEncoded()),
    success: AuthAccessTokenResult,
    error: [EnvironmentRequestInvalidError, EnvironmentAuthInvalidError, EnvironmentInternalError]
  }),
  HttpApiEndpoint.post("webSocketTicket", "/api/auth/websocket-ticket", {
    headers: CredentialHeaders,
    success: AuthWebSocketTicketResult,
    error: EnvironmentInternalError
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.post("pairingCredential", "/api/auth/pairing-token", {
    headers: CredentialHeaders,
    payload: AuthCreatePairingCredentialInput,
    success: AuthPairingCredentialResult,
    error: [EnvironmentRequestInvalidError, ...accessManagementErrors]
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.get("pairingLinks", "/api/auth/pairing-links", {
    headers: CredentialHeaders,
    success: Schema.Array(AuthPairingLink),
    error: accessManagementErrors
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.post("revokePairingLink", "/api/auth/pairing-links/revoke", {
    headers: CredentialHeaders,
    payload: AuthRevokePairingLinkInput,
    success: AuthPairingLinkRevokeResult,
    error: accessManagementErrors
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.get("clients", "/api/auth/clients", {
    headers: CredentialHeaders,
    success: Schema.Array(AuthClientSession),
    error: accessManagementErrors
  }).middleware(EnvironmentAuthenticatedAuth),
  // The caller's own session is not revoked here.
  HttpApiEndpoint.post("revokeClient", "/api/auth/clients/revoke", {
    headers: CredentialHeaders,
    payload: AuthRevokeClientSessionInput,
    success: AuthClientSessionRevokeResult,
    error: [EnvironmentScopeRequiredError, EnvironmentOperationForbiddenError, EnvironmentInternalError]
  }).middleware(EnvironmentAuthenticatedAuth),
  HttpApiEndpoint.post("revokeOtherClients", "/api/auth/clients/revoke-others", {
    headers: CredentialHeaders,
    success: AuthOtherClientSessionsRevokeResult,
    error: accessManagementErrors
  }).middleware(EnvironmentAuthenticatedAuth)
)

import * as Schema from "effect/Schema"
import { ClientSurface, ClientWebDeployment } from "../clients.ts"
import { AuthSessionId } from "../identifiers.ts"
import { TrimmedNonEmptyString, UtcDateTime } from "../schema.ts"

/** What a client may do on a computer. */
export const AuthEnvironmentScope = Schema.Literals([
  "orchestration:read",
  "orchestration:operate",
  "terminal:operate",
  "review:write",
  "access:read",
  "access:write",
  "relay:read",
  "relay:write"
])
export type AuthEnvironmentScope = typeof AuthEnvironmentScope.Type

export const AuthEnvironmentScopes = Schema.Array(AuthEnvironmentScope)
export type AuthEnvironmentScopes = typeof AuthEnvironmentScopes.Type

export const AuthOrchestrationReadScope = "orchestration:read" satisfies AuthEnvironmentScope
export const AuthOrchestrationOperateScope = "orchestration:operate" satisfies AuthEnvironmentScope
export const AuthTerminalOperateScope = "terminal:operate" satisfies AuthEnvironmentScope
export const AuthReviewWriteScope = "review:write" satisfies AuthEnvironmentScope
export const AuthAccessReadScope = "access:read" satisfies AuthEnvironmentScope
export const AuthAccessWriteScope = "access:write" satisfies AuthEnvironmentScope
export const AuthRelayReadScope = "relay:read" satisfies AuthEnvironmentScope
export const AuthRelayWriteScope = "relay:write" satisfies AuthEnvironmentScope

/** What an ordinary client asks for: everything but managing access and changing the relay link. */
export const AuthStandardClientScopes = [
  AuthOrchestrationReadScope,
  AuthOrchestrationOperateScope,
  AuthTerminalOperateScope,
  AuthReviewWriteScope,
  AuthRelayReadScope
] as const

export const AuthAdministrativeScopes = [
  ...AuthStandardClientScopes,
  AuthAccessReadScope,
  AuthAccessWriteScope,
  AuthRelayWriteScope
] as const

/** Every RPC method may answer this to a caller whose session lacks the scope. */
export class EnvironmentAuthorizationError extends Schema.TaggedError<EnvironmentAuthorizationError>()(
  "EnvironmentAuthorizationError",
  { message: Schema.String, requiredScope: AuthEnvironmentScope }
) {}

export const ServerAuthPolicy = Schema.Literals([
  "desktop-managed-local",
  "loopback-browser",
  "remote-reachable",
  "unsafe-no-auth"
])
export type ServerAuthPolicy = typeof ServerAuthPolicy.Type

/** The kinds of credential that can be exchanged for an access token. */
export const ServerAuthBootstrapMethod = Schema.Literals(["desktop-bootstrap", "one-time-token"])
export type ServerAuthBootstrapMethod = typeof ServerAuthBootstrapMethod.Type

/** How an established session proves itself. */
export const ServerAuthSessionMethod = Schema.Literals([
  "browser-session-cookie",
  "bearer-access-token",
  "dpop-access-token"
])
export type ServerAuthSessionMethod = typeof ServerAuthSessionMethod.Type

export const ServerAuthDescriptor = Schema.Struct({
  policy: ServerAuthPolicy,
  bootstrapMethods: Schema.Array(ServerAuthBootstrapMethod),
  sessionMethods: Schema.Array(ServerAuthSessionMethod),
  sessionCookieName: TrimmedNonEmptyString
})
export type ServerAuthDescriptor = typeof ServerAuthDescriptor.Type

/** Whether the presented credential is accepted, and what it grants. */
export const AuthSessionState = Schema.Struct({
  authenticated: Schema.Boolean,
  auth: ServerAuthDescriptor,
  scopes: Schema.optionalKey(AuthEnvironmentScopes),
  sessionMethod: Schema.optionalKey(ServerAuthSessionMethod),
  expiresAt: Schema.optionalKey(UtcDateTime)
})
export type AuthSessionState = typeof AuthSessionState.Type

export const AuthBrowserSessionRequest = Schema.Struct({ credential: TrimmedNonEmptyString })
export type AuthBrowserSessionRequest = typeof AuthBrowserSessionRequest.Type

export const AuthBrowserSessionResult = Schema.Struct({
  authenticated: Schema.Literal(true),
  scopes: AuthEnvironmentScopes,
  sessionMethod: ServerAuthSessionMethod,
  expiresAt: UtcDateTime
})
export type AuthBrowserSessionResult = typeof AuthBrowserSessionResult.Type

/** The device of a client. A phone is "mobile" here, and "phone" in the socket address. */
export const AuthClientMetadataDeviceType = Schema.Literals(["desktop", "mobile", "tablet", "bot", "unknown"])
export type AuthClientMetadataDeviceType = typeof AuthClientMetadataDeviceType.Type

/** How a client describes itself when it asks for access. */
export const AuthClientPresentationMetadata = Schema.Struct({
  label: Schema.optionalKey(TrimmedNonEmptyString),
  deviceType: Schema.optionalKey(AuthClientMetadataDeviceType),
  os: Schema.optionalKey(TrimmedNonEmptyString),
  osMajorVersion: Schema.optionalKey(Schema.Int),
  deviceModel: Schema.optionalKey(TrimmedNonEmptyString),
  surface: Schema.optionalKey(ClientSurface),
  webDeployment: Schema.optionalKey(ClientWebDeployment),
  browser: Schema.optionalKey(TrimmedNonEmptyString),
  appVersion: Schema.optionalKey(TrimmedNonEmptyString)
})
export type AuthClientPresentationMetadata = typeof AuthClientPresentationMetadata.Type

export const AuthTokenExchangeGrantType = "urn:ietf:params:oauth:grant-type:token-exchange"
export const AuthAccessTokenType = "urn:ietf:params:oauth:token-type:access_token"
export const AuthEnvironmentBootstrapTokenType = "urn:orvel:params:oauth:token-type:environment-bootstrap"

/** OAuth 2.0 token exchange (RFC 8693), sent as a form. */
export const AuthTokenExchangeRequest = Schema.Struct({
  grant_type: Schema.Literal(AuthTokenExchangeGrantType),
  subject_token: TrimmedNonEmptyString,
  subject_token_type: Schema.Literal(AuthEnvironmentBootstrapTokenType),
  requested_token_type: Schema.Literal(AuthAccessTokenType),
  /** Scope names separated by single spaces. */
  scope: Schema.optionalKey(TrimmedNonEmptyString),
  client_label: Schema.optionalKey(TrimmedNonEmptyString),
  client_device_type: Schema.optionalKey(AuthClientMetadataDeviceType),
  client_os: Schema.optionalKey(TrimmedNonEmptyString)
})
export type AuthTokenExchangeRequest = typeof AuthTokenExchangeRequest.Type

export const AuthAccessTokenResult = Schema.Struct({
  access_token: TrimmedNonEmptyString,
  issued_token_type: Schema.Literal(AuthAccessTokenType),
  /** "DPoP" when the token is bound to the key of the proof that came with the request. */
  token_type: Schema.Literals(["Bearer", "DPoP"]),
  /** The lifetime of the token in seconds. */
  expires_in: Schema.Finite,
  scope: TrimmedNonEmptyString
})
export type AuthAccessTokenResult = typeof AuthAccessTokenResult.Type

/** A ticket that admits one RPC connection. A client fetches a new one each time it connects. */
export const AuthWebSocketTicketResult = Schema.Struct({
  ticket: TrimmedNonEmptyString,
  expiresAt: UtcDateTime
})
export type AuthWebSocketTicketResult = typeof AuthWebSocketTicketResult.Type

export const AuthCreatePairingCredentialInput = Schema.Struct({
  label: Schema.optionalKey(TrimmedNonEmptyString),
  scopes: Schema.optionalKey(AuthEnvironmentScopes)
})
export type AuthCreatePairingCredentialInput = typeof AuthCreatePairingCredentialInput.Type

/** The only answer that ever carries the text of a pairing credential. */
export const AuthPairingCredentialResult = Schema.Struct({
  id: TrimmedNonEmptyString,
  credential: TrimmedNonEmptyString,
  label: Schema.optionalKey(TrimmedNonEmptyString),
  expiresAt: UtcDateTime
})
export type AuthPairingCredentialResult = typeof AuthPairingCredentialResult.Type

export const AuthPairingLink = Schema.Struct({
  id: TrimmedNonEmptyString,
  scopes: AuthEnvironmentScopes,
  subject: TrimmedNonEmptyString,
  label: Schema.optionalKey(TrimmedNonEmptyString),
  createdAt: UtcDateTime,
  expiresAt: UtcDateTime
})
export type AuthPairingLink = typeof AuthPairingLink.Type

export const AuthRevokePairingLinkInput = Schema.Struct({ id: TrimmedNonEmptyString })
export type AuthRevokePairingLinkInput = typeof AuthRevokePairingLinkInput.Type

/** What the computer knows of the client behind a session. */
export const AuthClientMetadata = Schema.Struct({
  label: Schema.optionalKey(TrimmedNonEmptyString),
  ipAddress: Schema.optionalKey(TrimmedNonEmptyString),
  userAgent: Schema.optionalKey(TrimmedNonEmptyString),
  deviceType: AuthClientMetadataDeviceType,
  os: Schema.optionalKey(TrimmedNonEmptyString),
  browser: Schema.optionalKey(TrimmedNonEmptyString)
})
export type AuthClientMetadata = typeof AuthClientMetadata.Type

export const AuthClientSession = Schema.Struct({
  sessionId: AuthSessionId,
  subject: TrimmedNonEmptyString,
  scopes: AuthEnvironmentScopes,
  method: ServerAuthSessionMethod,
  client: AuthClientMetadata,
  issuedAt: UtcDateTime,
  expiresAt: UtcDateTime,
  lastConnectedAt: Schema.NullOr(UtcDateTime),
  connected: Schema.Boolean,
  /** Whether this is the session of the caller who asked. */
  current: Schema.Boolean
})
export type AuthClientSession = typeof AuthClientSession.Type

export const AuthRevokeClientSessionInput = Schema.Struct({ sessionId: AuthSessionId })
export type AuthRevokeClientSessionInput = typeof AuthRevokeClientSessionInput.Type

export const AuthAccessSnapshot = Schema.Struct({
  pairingLinks: Schema.Array(AuthPairingLink),
  clientSessions: Schema.Array(AuthClientSession)
})
export type AuthAccessSnapshot = typeof AuthAccessSnapshot.Type

const accessStreamEvent = <const Type extends string, Payload extends Schema.Constraint>(
  type: Type,
  payload: Payload
) =>
  Schema.Struct({
    version: Schema.Literal(1),
    revision: Schema.Finite,
    type: Schema.Literal(type),
    payload
  })

export const AuthAccessStreamSnapshotEvent = accessStreamEvent("snapshot", AuthAccessSnapshot)
export type AuthAccessStreamSnapshotEvent = typeof AuthAccessStreamSnapshotEvent.Type

export const AuthAccessStreamPairingLinkUpsertedEvent = accessStreamEvent(
  "pairingLinkUpserted",
  AuthPairingLink
)
export type AuthAccessStreamPairingLinkUpsertedEvent = typeof AuthAccessStreamPairingLinkUpsertedEvent.Type

export const AuthAccessStreamPairingLinkRemovedEvent = accessStreamEvent(
  "pairingLinkRemoved",
  Schema.Struct({ id: TrimmedNonEmptyString })
)
export type AuthAccessStreamPairingLinkRemovedEvent = typeof AuthAccessStreamPairingLinkRemovedEvent.Type

export const AuthAccessStreamClientUpsertedEvent = accessStreamEvent("clientUpserted", AuthClientSession)
export type AuthAccessStreamClientUpsertedEvent = typeof AuthAccessStreamClientUpsertedEvent.Type

export const AuthAccessStreamClientRemovedEvent = accessStreamEvent(
  "clientRemoved",
  Schema.Struct({ sessionId: AuthSessionId })
)
export type AuthAccessStreamClientRemovedEvent = typeof AuthAccessStreamClientRemovedEvent.Type

/** A snapshot replaces what the receiver held; the others change one entry of it. */
export const AuthAccessStreamEvent = Schema.Union([
  AuthAccessStreamSnapshotEvent,
  AuthAccessStreamPairingLinkUpsertedEvent,
  AuthAccessStreamPairingLinkRemovedEvent,
  AuthAccessStreamClientUpsertedEvent,
  AuthAccessStreamClientRemovedEvent
])
export type AuthAccessStreamEvent = typeof AuthAccessStreamEvent.Type

export class AuthAccessStreamError extends Schema.TaggedError<AuthAccessStreamError>()(
  "AuthAccessStreamError",
  {
    message: Schema.String
  }
) {}

import * as Context from "effect/Context"
import * as HttpApiMiddleware from "effect/http-api/HttpApiMiddleware"
import * as HttpApiSecurity from "effect/http-api/HttpApiSecurity"
import * as OpenApi from "effect/http-api/OpenApi"
import * as Schema from "effect/Schema"
import { described } from "../descriptions.ts"
import type { EnvironmentId } from "../identifiers.ts"
import { PositiveInt, TrimmedNonEmptyString } from "../schema.ts"
import { RelayAuthInvalidError, RelayInternalError } from "./relayErrors.ts"

export const RelayEnvironmentConnectScope = "environment:connect"
export const RelayEnvironmentStatusScope = "environment:status"
export const RelayMobileRegistrationScope = "mobile:registration"

export const RelayDpopAccessTokenScope = Schema.Literals([
  RelayEnvironmentConnectScope,
  RelayEnvironmentStatusScope,
  RelayMobileRegistrationScope
])
export type RelayDpopAccessTokenScope = typeof RelayDpopAccessTokenScope.Type

export const RelayDpopTokenExchangeGrantType = "urn:ietf:params:oauth:grant-type:token-exchange"
export const RelayJwtSubjectTokenType = "urn:ietf:params:oauth:token-type:jwt"
export const RelayAccessTokenType = "urn:ietf:params:oauth:token-type:access_token"

export const RelayMobileClientId = "orvel-mobile"
export const RelayWebClientId = "orvel-web"

export const RelayPublicClientId = Schema.Literals([RelayMobileClientId, RelayWebClientId])
export type RelayPublicClientId = typeof RelayPublicClientId.Type

/** Sent as a form, with a proof of the key to which the new token will be bound. */
export const RelayDpopAccessTokenRequest = Schema.Struct({
  grant_type: Schema.Literal(RelayDpopTokenExchangeGrantType),
  subject_token: described("Clerk bearer token for the signed-in cloud user.", TrimmedNonEmptyString),
  subject_token_type: Schema.Literal(RelayJwtSubjectTokenType),
  requested_token_type: Schema.Literal(RelayAccessTokenType),
  resource: described(
    "Relay issuer URL that will receive the DPoP-bound access token.",
    TrimmedNonEmptyString
  ),
  scope: described("Space-separated relay scopes requested by the client.", TrimmedNonEmptyString),
  client_id: RelayPublicClientId
}).annotate({ description: "OAuth token exchange request for a DPoP-bound relay access token." })
export type RelayDpopAccessTokenRequest = typeof RelayDpopAccessTokenRequest.Type

export const RelayDpopAccessTokenResponse = Schema.Struct({
  access_token: TrimmedNonEmptyString,
  issued_token_type: Schema.Literal(RelayAccessTokenType),
  token_type: Schema.Literal("DPoP"),
  /** The lifetime of the token in seconds. */
  expires_in: PositiveInt,
  scope: TrimmedNonEmptyString
})
export type RelayDpopAccessTokenResponse = typeof RelayDpopAccessTokenResponse.Type

const SigningAlgorithms = Schema.Array(Schema.Literal("ES256"))

/** RFC 8414. Clients are public: they hold no secret of their own. */
export const RelayAuthorizationServerMetadata = Schema.Struct({
  issuer: TrimmedNonEmptyString,
  token_endpoint: TrimmedNonEmptyString,
  grant_types_supported: Schema.Array(Schema.Literal(RelayDpopTokenExchangeGrantType)),
  token_endpoint_auth_methods_supported: Schema.Array(Schema.Literal("none")),
  dpop_signing_alg_values_supported: SigningAlgorithms,
  scopes_supported: Schema.Array(RelayDpopAccessTokenScope)
})
export type RelayAuthorizationServerMetadata = typeof RelayAuthorizationServerMetadata.Type

/** RFC 9728. */
export const RelayProtectedResourceMetadata = Schema.Struct({
  resource: TrimmedNonEmptyString,
  authorization_servers: Schema.Array(TrimmedNonEmptyString),
  scopes_supported: Schema.Array(RelayDpopAccessTokenScope),
  dpop_bound_access_tokens_required: Schema.Boolean,
  dpop_signing_alg_values_supported: SigningAlgorithms
})
export type RelayProtectedResourceMetadata = typeof RelayProtectedResourceMetadata.Type

/** "Bearer", one space and the token of the cloud account. */
export const RelayBearerRequestHeaders = Schema.Struct({ authorization: TrimmedNonEmptyString })
export type RelayBearerRequestHeaders = typeof RelayBearerRequestHeaders.Type

/** A proof for the method and address of this one request (RFC 9449). */
export const RelayDpopProofRequestHeaders = Schema.Struct({ dpop: TrimmedNonEmptyString })
export type RelayDpopProofRequestHeaders = typeof RelayDpopProofRequestHeaders.Type

/** "DPoP", one space and the access token, with a proof bound to that token. */
export const RelayDpopRequestHeaders = Schema.Struct({
  ...RelayBearerRequestHeaders.fields,
  ...RelayDpopProofRequestHeaders.fields
})
export type RelayDpopRequestHeaders = typeof RelayDpopRequestHeaders.Type

/** The signed-in cloud user, as handlers see the caller. */
export class RelayClientPrincipal extends Context.Service<
  RelayClientPrincipal,
  { readonly userId: string }
>()("@quarnix/contracts/relay/RelayClientPrincipal") {}

/** The linked computer, as handlers see the caller. */
export class RelayEnvironmentPrincipal extends Context.Service<
  RelayEnvironmentPrincipal,
  { readonly environmentId: EnvironmentId }
>()("@quarnix/contracts/relay/RelayEnvironmentPrincipal") {}

const clientBearer = HttpApiSecurity.http({ scheme: "bearer" }).pipe(
  HttpApiSecurity.annotate(
    OpenApi.Description,
    "Clerk session or OAuth bearer token for the signed-in Orvel Connect user."
  )
)

const environmentBearer = HttpApiSecurity.http({ scheme: "bearer" }).pipe(
  HttpApiSecurity.annotate(
    OpenApi.Description,
    "Relay-issued environment credential installed when the environment is linked."
  )
)

const relayDpop = HttpApiSecurity.http({ scheme: "DPoP" }).pipe(
  HttpApiSecurity.annotate(
    OpenApi.Description,
    "DPoP-bound access token. Requests must also include the DPoP proof JWT header."
  )
)

export class RelayClientAuth extends HttpApiMiddleware.Service<
  RelayClientAuth,
  { provides: RelayClientPrincipal }
>()("@quarnix/contracts/relay/RelayClientAuth", {
  security: { clientBearer },
  error: RelayAuthInvalidError
}) {}

export class RelayEnvironmentAuth extends HttpApiMiddleware.Service<
  RelayEnvironmentAuth,
  { provides: RelayEnvironmentPrincipal }
>()("@quarnix/contracts/relay/RelayEnvironmentAuth", {
  security: { environmentBearer },
  error: [RelayAuthInvalidError, RelayInternalError]
}) {}

export class RelayDpopClientAuth extends HttpApiMiddleware.Service<
  RelayDpopClientAuth,
  { provides: RelayClientPrincipal }
>()("@quarnix/contracts/relay/RelayDpopClientAuth", {
  security: { relayDpop },
  error: RelayAuthInvalidError
}) {}

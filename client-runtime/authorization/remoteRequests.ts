import type { ClientConnectionMethod } from "@quarnix/contracts/clients"
import {
  AuthAccessTokenType,
  type AuthClientPresentationMetadata,
  AuthEnvironmentBootstrapTokenType,
  AuthTokenExchangeGrantType
} from "@quarnix/contracts/environment/authorization"
import * as Effect from "effect/Effect"
import { environmentEndpointUrl } from "./endpointUrls.ts"
import { executeEnvironmentHttpRequest, makeEnvironmentHttpApiClient } from "./environmentRequest.ts"
import { environmentSocketUrl } from "./environmentSocketUrl.ts"
import { encodeOAuthScope } from "./oauthScopes.ts"

const DEFAULT_TIMEOUT_MS = 10_000

export interface RequestTarget {
  readonly httpBaseUrl: string
  readonly timeoutMs?: number | undefined
}

type EnvironmentClient = Effect.Success<ReturnType<typeof makeEnvironmentHttpApiClient>>

const execute = <A, E, R>(
  target: RequestTarget,
  path: string,
  request: (client: EnvironmentClient) => Effect.Effect<A, E, R>
) =>
  executeEnvironmentHttpRequest(
    environmentEndpointUrl(target.httpBaseUrl, path),
    target.timeoutMs ?? DEFAULT_TIMEOUT_MS,
    Effect.flatMap(makeEnvironmentHttpApiClient(target.httpBaseUrl), request)
  )

const bearer = (token: string) => ({ authorization: `Bearer ${token}` })

/** Who a computer says it is. Needs no credential. */
export const fetchRemoteEnvironmentDescriptor = Effect.fn(
  "clientRuntime.environment.fetchRemoteEnvironmentDescriptor"
)((input: RequestTarget) =>
  execute(input, "/.well-known/orvel/environment", (client) => client.metadata.descriptor())
)

/** The fields of a token exchange that tell the computer's owner which client has access. */
export const clientMetadataTokenExchangeFields = (metadata: AuthClientPresentationMetadata | undefined) => ({
  ...(metadata?.label && { client_label: metadata.label }),
  ...(metadata?.deviceType && { client_device_type: metadata.deviceType }),
  ...(metadata?.os && metadata.os !== "unknown" && metadata.os !== "other" && { client_os: metadata.os })
})

export interface TokenExchange extends RequestTarget {
  readonly credential: string
  readonly scopes?: ReadonlyArray<string>
  readonly clientMetadata?: AuthClientPresentationMetadata
}

export const exchangeToken = (input: TokenExchange, headers: { readonly dpop?: string }) =>
  execute(input, "/oauth/token", (client) =>
    client.auth.token({
      headers,
      payload: {
        grant_type: AuthTokenExchangeGrantType,
        subject_token: input.credential,
        subject_token_type: AuthEnvironmentBootstrapTokenType,
        requested_token_type: AuthAccessTokenType,
        ...(input.scopes && { scope: encodeOAuthScope(input.scopes) }),
        ...clientMetadataTokenExchangeFields(input.clientMetadata)
      }
    })
  )

/** Trades a pairing credential, which serves once, for the token that all later connections use. */
export const bootstrapRemoteBearerSession = Effect.fn(
  "clientRuntime.authorization.bootstrapRemoteBearerSession"
)((input: TokenExchange) => exchangeToken(input, {}))

interface CredentialHeaders {
  readonly authorization: string
  readonly dpop?: string
}

export const fetchSessionState = (input: RequestTarget, headers: CredentialHeaders) =>
  execute(input, "/api/auth/session", (client) => client.auth.session({ headers }))

/** Asks a computer whether it still accepts a token, and for what. A refused token is an answer, not a failure. */
export const fetchRemoteSessionState = Effect.fn("clientRuntime.authorization.fetchRemoteSessionState")(
  (input: RequestTarget & { readonly bearerToken: string }) =>
    fetchSessionState(input, bearer(input.bearerToken))
)

export const issueTicket = (input: RequestTarget, headers: CredentialHeaders) =>
  execute(input, "/api/auth/websocket-ticket", (client) => client.auth.webSocketTicket({ headers }))

/** A ticket opens one socket and expires soon. */
const issueRemoteWebSocketTicket = Effect.fn("clientRuntime.authorization.issueRemoteWebSocketTicket")(
  (input: RequestTarget & { readonly bearerToken: string }) => issueTicket(input, bearer(input.bearerToken))
)

export interface SocketTarget extends RequestTarget {
  readonly wsBaseUrl: string
  readonly clientMetadata?: AuthClientPresentationMetadata
  readonly connectionMethod?: ClientConnectionMethod
}

export const socketUrlWith =
  (input: SocketTarget) =>
  ({ ticket }: { readonly ticket: string }) =>
    environmentSocketUrl(input.wsBaseUrl, {
      ticket,
      metadata: input.clientMetadata,
      connectionMethod: input.connectionMethod
    })

export const resolveRemoteWebSocketConnectionUrl = Effect.fn(
  "clientRuntime.authorization.resolveRemoteWebSocketConnectionUrl"
)((input: SocketTarget & { readonly bearerToken: string }) =>
  Effect.map(issueRemoteWebSocketTicket(input), socketUrlWith(input))
)

import * as Effect from "effect/Effect"
import {
  exchangeToken,
  fetchSessionState,
  issueTicket,
  type RequestTarget,
  type SocketTarget,
  socketUrlWith,
  type TokenExchange
} from "./remoteRequests.ts"

// The requests of clients whose tokens are bound to a key of their own: nobody can use such a token without the key.

/** A bound token, and the proof that this very request was made with the key. */
interface BoundToken {
  readonly accessToken: string
  readonly dpopProof: string
}

const headersOf = ({ accessToken, dpopProof }: BoundToken) => ({
  authorization: `DPoP ${accessToken}`,
  dpop: dpopProof
})

export const exchangeRemoteDpopAccessToken = Effect.fn(
  "clientRuntime.authorization.exchangeRemoteDpopAccessToken"
)((input: TokenExchange & { readonly dpopProof: string }) => exchangeToken(input, { dpop: input.dpopProof }))

export const fetchRemoteDpopSessionState = Effect.fn(
  "clientRuntime.authorization.fetchRemoteDpopSessionState"
)((input: RequestTarget & BoundToken) => fetchSessionState(input, headersOf(input)))

const issueRemoteDpopWebSocketTicket = Effect.fn(
  "clientRuntime.authorization.issueRemoteDpopWebSocketTicket"
)((input: RequestTarget & BoundToken) => issueTicket(input, headersOf(input)))

export const resolveRemoteDpopWebSocketConnectionUrl = Effect.fn(
  "clientRuntime.authorization.resolveRemoteDpopWebSocketConnectionUrl"
)((input: SocketTarget & BoundToken) =>
  Effect.map(issueRemoteDpopWebSocketTicket(input), socketUrlWith(input))
)

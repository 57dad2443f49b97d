import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { expect, it } from "vitest"
import {
  AuthAccessStreamEvent,
  AuthAccessTokenResult,
  AuthAccessTokenType,
  AuthCreatePairingCredentialInput,
  AuthEnvironmentBootstrapTokenType,
  AuthTokenExchangeGrantType,
  AuthTokenExchangeRequest
} from "./authorization.ts"

const token = {
  access_token: "t",
  issued_token_type: AuthAccessTokenType,
  token_type: "Bearer",
  expires_in: -0.5,
  scope: "access:read"
}
const exchange = {
  grant_type: AuthTokenExchangeGrantType,
  subject_token: "code",
  subject_token_type: AuthEnvironmentBootstrapTokenType,
  requested_token_type: AuthAccessTokenType
}
const session = {
  sessionId: "s",
  subject: "u",
  scopes: ["orchestration:read"],
  method: "bearer-access-token",
  client: { deviceType: "mobile" },
  issuedAt: "2026-05-01T08:00:00.000Z",
  expiresAt: "2026-05-02T08:00:00.000Z",
  connected: false,
  current: true
}
const upserted = {
  version: 1,
  revision: 3.5,
  type: "clientUpserted",
  payload: { ...session, lastConnectedAt: null }
}

it.each([
  ["a token whose lifetime makes no sense", AuthAccessTokenResult, token, true],
  ["a token type in lower case", AuthAccessTokenResult, { ...token, token_type: "bearer" }, false],
  ["a pairing code", AuthTokenExchangeRequest, exchange, true],
  ["a blank pairing code", AuthTokenExchangeRequest, { ...exchange, subject_token: "\u3000 " }, false],
  [
    "an access token in place of a pairing code",
    AuthTokenExchangeRequest,
    { ...exchange, subject_token_type: AuthAccessTokenType },
    false
  ],
  [
    "a pairing credential with an unknown scope",
    AuthCreatePairingCredentialInput,
    { scopes: ["root"] },
    false
  ],
  ["a session that never connected", AuthAccessStreamEvent, upserted, true],
  [
    "a session that does not say when it connected",
    AuthAccessStreamEvent,
    { ...upserted, payload: session },
    false
  ],
  ["a later form of the access stream", AuthAccessStreamEvent, { ...upserted, version: 2 }, false],
  [
    "an event with the content of another",
    AuthAccessStreamEvent,
    { ...upserted, type: "pairingLinkUpserted" },
    false
  ]
] as const)("%s", (_, schema, value, accepted) => {
  expect(Result.isSuccess(Schema.decodeUnknownResult(schema as Schema.Codec<unknown>)(value))).toBe(accepted)
})

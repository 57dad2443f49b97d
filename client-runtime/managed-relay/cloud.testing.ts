import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import { ManagedRelayDpopSigner } from "../authorization/dpopSigner.ts"
import { remoteHttpClientLayer } from "../authorization/remoteHttpClient.ts"
import { type CloudIdentity, CloudSession } from "../platform/cloudCapabilities.ts"
import * as ManagedRelay from "./managedRelayClient.ts"

export const OFFICE = EnvironmentId.make("office")

const encoded = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url")

/** A cloud sign-in. Nobody here checks its signature. */
export const signInOf = (accountId: string | undefined) =>
  `${encoded({ alg: "RS256", typ: "JWT" })}.${encoded({ sub: accountId })}.c2lnbmF0dXJl`

export class Refusal {
  readonly status: number
  readonly body: unknown
  constructor(status: number, body: unknown) {
    this.status = status
    this.body = body
  }
}

export const relayRefusesToken = new Refusal(401, {
  _tag: "RelayAuthInvalidError",
  code: "auth_invalid",
  reason: "invalid_bearer",
  traceId: "t"
})

const endpoint = {
  httpBaseUrl: "https://office.test",
  wsBaseUrl: "wss://office.test",
  providerKind: "orvel_relay"
}

interface Call {
  readonly route: string
  readonly token: string | null
  readonly fields: URLSearchParams
}

/** What the fake signer of `makeCloud` signs. A header has no blank at its end. */
const proofOf = (method: string, url: string, accessToken = "") => `${method} ${url} ${accessToken}`.trim()

/**
 * The relay's control plane and one computer. `answers` can be changed for each route, by a value or a function;
 * "silence" never answers. Tokens are numbered: "relay-1", "office-2". A proof made for another request is refused.
 */
export const makeCloud = () => {
  const calls: Array<Call> = []
  const count = (route: string) => calls.filter((call) => call.route === route).length
  const answers: Record<string, unknown> = {
    "/v1/client/dpop-token": ({ fields }: Call) => ({
      access_token: `relay-${count("/v1/client/dpop-token")}`,
      issued_token_type: "urn:ietf:params:oauth:token-type:access_token",
      token_type: "DPoP",
      expires_in: 3600,
      scope: fields.get("scope")
    }),
    "/v1/environments": {
      environments: [{ environmentId: OFFICE, label: "律所", endpoint, linkedAt: "2026-01-01T00:00:00Z" }]
    },
    "/v1/environments/office/status": {
      environmentId: OFFICE,
      endpoint,
      status: "online",
      checkedAt: "2026-01-01T00:00:00Z"
    },
    "/v1/environments/office/connect": {
      environmentId: OFFICE,
      endpoint,
      credential: "once",
      expiresAt: "2026-01-01T00:00:00Z"
    },
    "/v1/mobile/agent-activity": { aggregate: null },
    "/.well-known/orvel/environment": {
      environmentId: OFFICE,
      label: "律所",
      platform: { os: "darwin", arch: "arm64" },
      serverVersion: "1.0.0",
      capabilities: {}
    },
    "/oauth/token": () => ({
      access_token: `office-${count("/oauth/token")}`,
      issued_token_type: "urn:ietf:params:oauth:token-type:access_token",
      token_type: "DPoP",
      expires_in: 3600,
      scope: "orchestration:read"
    }),
    "/api/auth/websocket-ticket": ({ token }: Call) => ({
      ticket: `for-${token}`,
      expiresAt: "2026-01-01T00:00:00.000Z"
    })
  }
  const fetch: typeof globalThis.fetch = async (input, init) => {
    const request = new Request(input, init)
    const call: Call = {
      route: new URL(request.url).pathname,
      token: request.headers.get("authorization"),
      fields: new URLSearchParams(await request.text())
    }
    calls.push(call)
    const proof = request.headers.get("dpop")
    const boundToken = call.token?.startsWith("DPoP ") === true ? call.token.slice(5) : undefined
    if (proof !== null && proof !== proofOf(request.method, request.url, boundToken)) {
      return Response.json({ proof }, { status: 403 })
    }
    const answer = answers[call.route]
    const given: unknown = typeof answer === "function" ? answer(call) : answer
    if (given === "silence") return new Promise(() => {})
    if (given === "no network") throw new TypeError("fetch failed")
    return given instanceof Refusal
      ? Response.json(given.body, { status: given.status })
      : Response.json(given)
  }

  let identity: CloudIdentity | undefined = { accountId: "li" }
  const signer = Layer.succeed(
    ManagedRelayDpopSigner,
    ManagedRelayDpopSigner.of({
      createProof: ({ accessToken, method, url }) => Effect.succeed(proofOf(method, url, accessToken)),
      thumbprint: Effect.succeed("key")
    })
  )
  const session = Layer.succeed(
    CloudSession,
    CloudSession.of({
      identity: Effect.sync(() => Option.fromUndefinedOr(identity)),
      clerkToken: Effect.sync(() => signInOf(identity?.accountId))
    })
  )
  const services = Layer.mergeAll(signer, session, remoteHttpClientLayer(fetch))
  const relay = (options: Partial<ManagedRelay.ManagedRelayClientOptions> = {}) =>
    ManagedRelay.layer({ relayUrl: "https://relay.test/", clientId: "orvel-web", ...options }).pipe(
      Layer.provideMerge(services)
    )
  return {
    answers,
    calls,
    count,
    relay,
    signIn: (next: CloudIdentity | undefined) => {
      identity = next
    }
  }
}

import { assert, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import { fetchRemoteDpopSessionState } from "./dpopRequests.ts"
import { makeEnvironmentHttpApiUrlBuilder } from "./environmentHttpClient.ts"
import { remoteHttpClientLayer } from "./remoteHttpClient.ts"
import { fetchRemoteSessionState } from "./remoteRequests.ts"

const httpBaseUrl = "https://office.test/path?x=1"
const route = makeEnvironmentHttpApiUrlBuilder(httpBaseUrl).auth.session()

it.effect.each([
  ["a bearer", fetchRemoteSessionState({ httpBaseUrl, bearerToken: "b-1" }), "Bearer b-1"],
  [
    "the holder of a key",
    fetchRemoteDpopSessionState({ httpBaseUrl, accessToken: "d-1", dpopProof: `GET ${route}` }),
    `DPoP d-1 GET ${route}`
  ]
] as const)("a computer tells %s whether it knows them", ([, asking, credential]) => {
  const seen: Array<string> = []
  const computer = remoteHttpClientLayer(async (...request) => {
    const { headers, url } = new Request(...request)
    seen.push([url, headers.get("authorization"), headers.get("dpop")].filter(Boolean).join(" "))
    const auth = {
      policy: "remote-reachable",
      bootstrapMethods: [],
      sessionMethods: [],
      sessionCookieName: "s"
    }
    return Response.json({ authenticated: false, auth })
  })
  return Effect.gen(function* () {
    assert.isFalse((yield* asking).authenticated)
    assert.deepStrictEqual(seen, [`https://office.test/api/auth/session ${credential}`])
  }).pipe(Effect.provide(computer))
})

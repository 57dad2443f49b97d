import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import { newToken } from "../../account/secrets.ts"
import { bearerToken } from "../../http/bearerToken.ts"
import type { ComputerFeature } from "../computerFeature.ts"

const REFUSES = "no-relay-credential"

/** Lets a phone that was paired at the computer's own address come over the relay too. */
export const relay: ComputerFeature = {
  start: ({ access, faults, relayDesk }) => ({
    routes: [
      HttpRouter.route(
        "GET",
        "/api/relay/credential",
        Effect.map(HttpServerRequest.HttpServerRequest, ({ headers, url }) => {
          const session = access.sessionByToken(bearerToken(headers))
          if (session === undefined) return HttpServerResponse.empty({ status: 401 })
          const key = new URL(url, "http://computer").searchParams.get("client_public_key")
          if (faults.isOn(REFUSES) || relayDesk.accountId === null || key === null) {
            return HttpServerResponse.empty({ status: 409 })
          }
          relayDesk.know(key, session)
          return HttpServerResponse.jsonUnsafe({ relay_access_token: newToken(), relay_url: null })
        })
      )
    ],
    switches: { [REFUSES]: "手机要中转凭据时拒绝" }
  })
}

import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerRespondable from "effect/http/HttpServerRespondable"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as HttpStaticServer from "effect/http/HttpStaticServer"
import type { AppReleases } from "../updates/appReleases.ts"

/** The bundler writes a hash of the contents into these names, so a browser may keep them for good. */
const NAMED_BY_CONTENT = /^\/(?:_expo\/static|assets)\/.*[.-][0-9a-f]{32}\./

/**
 * Gives the page shared memory, without which its database does not open. "credentialless" still
 * lets it show pictures from other origins.
 */
export const isolated = HttpServerResponse.setHeaders({
  "cross-origin-opener-policy": "same-origin",
  "cross-origin-embedder-policy": "credentialless"
})

/**
 * Whatever a reply or a file of a case smuggles into the page: only the app's own scripts run there, and no other site can
 * lay the page under its own. The recorder and the database's engine are the reason for the two exceptions.
 */
const guarded = HttpServerResponse.setHeaders({
  "content-security-policy": [
    "script-src 'self' blob: 'wasm-unsafe-eval'",
    "object-src 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'"
  ].join("; "),
  "x-content-type-options": "nosniff"
})

/** The browser app, with index.html for every address that the app itself understands. */
export const builtApp = (folder: string, releases: AppReleases) =>
  HttpRouter.use(
    Effect.fnUntraced(function* (router) {
      const files = yield* HttpStaticServer.make({ root: folder, spa: true })
      yield* router.add(
        "GET",
        "/*",
        Effect.gen(function* () {
          const request = yield* HttpServerRequest.HttpServerRequest
          const file = yield* files
          const isPage = file.headers["content-type"]?.startsWith("text/html")
          const response = isPage ? HttpServerResponse.html(releases.page) : file
          return HttpServerResponse.setHeader(
            guarded(isolated(response)),
            "cache-control",
            NAMED_BY_CONTENT.test(request.url) ? "max-age=31536000, immutable" : "no-cache"
          )
        }).pipe(Effect.catch(HttpServerRespondable.toResponse))
      )
    })
  )

import * as Effect from "effect/Effect"
import * as HttpEffect from "effect/http/HttpEffect"
import * as HttpMiddleware from "effect/http/HttpMiddleware"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Stream from "effect/Stream"
import { readablePath, type RecentRequests } from "../console/recentRequests.ts"
import { type BrokenAnswer, type FaultSwitches, type ServiceFaults, takeBrokenAnswer } from "../faults.ts"

export interface AppFacing {
  /** As the console names it among the requests. */
  readonly name: () => string
  /** Its paths begin with one of these, where a server has others too. */
  readonly paths?: ReadonlyArray<string>
  readonly faults: FaultSwitches<ServiceFaults>
  readonly requests: RecentRequests
  /** The body of a refusal, for services that do not put it as the account service does. */
  readonly refusalBody?: (refusal: Refusal) => unknown
}

export interface Refusal {
  readonly code: "token_invalid" | "user_blocked" | "rate_limited"
  readonly retryAfter?: number
}

/** Beside those that need no leave. With any other, a browser would not let the app ask a real server either. */
const HEADERS_OF_THE_APP = ["authorization", "content-type"]
const PREFLIGHT_KEPT_SECONDS = 600

const REFUSALS = {
  unauthorized: { status: 401, code: "token_invalid" },
  blocked: { status: 403, code: "user_blocked" },
  busy: { status: 429, code: "rate_limited", retryAfter: 30 }
} satisfies Partial<Record<BrokenAnswer, Refusal & { readonly status: number }>>

const PAGE_INSTEAD_OF_JSON = HttpServerResponse.text("<!doctype html><h1>500 Internal Server Error</h1>", {
  status: 500,
  contentType: "text/html"
})

/** Long enough for the first half to reach the client. */
const BEFORE_THE_CUT = "50 millis"

/** The headers promise the whole body, and the connection breaks off in the middle of it. */
const cutInHalf = ({ body, headers, status }: HttpServerResponse.HttpServerResponse) => {
  const bytes = body._tag === "Uint8Array" ? body.body : new Uint8Array(2)
  const half = Stream.succeed(bytes.subarray(0, bytes.length / 2))
  const cut = Stream.fromEffect(Effect.delay(Effect.fail("cut off on purpose"), BEFORE_THE_CUT))
  return HttpServerResponse.stream(Stream.concat(half, cut), {
    status,
    headers,
    contentLength: bytes.length
  })
}

/**
 * For every server that the app calls: open to pages from other origins, subject to the switches,
 * and seen in the console.
 */
export const appFacing = ({
  name,
  paths = ["/"],
  faults,
  requests,
  refusalBody = (error) => ({ error })
}: AppFacing) => {
  const openToPages = HttpMiddleware.cors({
    allowedHeaders: HEADERS_OF_THE_APP,
    allowedMethods: ["GET", "POST"],
    maxAge: PREFLIGHT_KEPT_SECONDS
  })

  const note = (request: HttpServerRequest.HttpServerRequest, startedAt: number, outcome: string) =>
    requests.note({
      at: startedAt,
      service: name(),
      request: `${request.method} ${readablePath(request.url)}`,
      outcome,
      durationMs: Date.now() - startedAt
    })

  return HttpRouter.middleware(
    (answer) =>
      Effect.gen(function* () {
        const request = yield* HttpServerRequest.HttpServerRequest
        if (!paths.some((path) => request.url.startsWith(path))) return yield* answer

        const withFaults = Effect.gen(function* () {
          const startedAt = Date.now()
          yield* HttpEffect.appendPreResponseHandler((_, response) => {
            note(request, startedAt, String(response.status))
            return Effect.succeed(response)
          })
          // A socket has switches of its own; until it is open only the delay concerns it.
          const as = request.headers.upgrade === undefined ? takeBrokenAnswer(faults, request.url) : null
          if (faults.now.delayMs > 0) yield* Effect.interruptible(Effect.sleep(faults.now.delayMs))
          if (as === null) return yield* answer
          if (as === "html") return PAGE_INSTEAD_OF_JSON
          if (as === "half") return cutInHalf(yield* answer)
          if (as === "silence") {
            note(request, startedAt, "无应答")
            return yield* Effect.interruptible(Effect.never)
          }
          const { status, ...refusal } = REFUSALS[as]
          return HttpServerResponse.jsonUnsafe(refusalBody(refusal), { status })
        })
        return yield* openToPages(withFaults)
      }),
    { global: true }
  )
}

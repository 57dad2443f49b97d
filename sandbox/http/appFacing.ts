import { toIncomingMessage } from "@effect/platform-node/NodeHttpServerRequest"
import * as Effect from "effect/Effect"
import * as HttpEffect from "effect/http/HttpEffect"
import * as HttpMiddleware from "effect/http/HttpMiddleware"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Stream from "effect/Stream"
import { readablePath, type RecentRequests } from "../console/recentRequests.ts"
import { type CallFault, type FaultSwitches, type ServiceFaults, takeCallFault } from "../faults.ts"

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
  readonly code: string
  readonly retryAfter?: number
}

/**
 * The headers that the app may send from another origin, besides those that are always allowed. A real server allows no
 * more.
 */
const HEADERS_OF_THE_APP = ["authorization", "content-type"]
const PREFLIGHT_KEPT_SECONDS = 600

const refusalOf = ({ as, message }: CallFault): Refusal & { readonly status: number } => {
  if (as === "unauthorized") return { status: 401, code: "token_invalid" }
  if (as === "blocked") return { status: 403, code: "user_blocked" }
  if (as === "busy") return { status: 429, code: "rate_limited", retryAfter: 30 }
  return { status: 500, code: message ?? "internal_error" }
}

const PAGE_INSTEAD_OF_JSON = HttpServerResponse.text("<!doctype html><h1>500 Internal Server Error</h1>", {
  status: 500,
  contentType: "text/html"
})

/** Browsers repeat by themselves, and at once, what broke off on a connection that had served before. */
const REPEATED_WITHIN_MS = 200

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

  let dropped: { readonly url: string; readonly at: number } | undefined

  return HttpRouter.middleware(
    (answer) =>
      Effect.gen(function* () {
        const request = yield* HttpServerRequest.HttpServerRequest
        if (!paths.some((path) => request.url.startsWith(path))) return yield* answer

        const withFaults = Effect.gen(function* () {
          const startedAt = Date.now()
          let isNoted = false
          const note = (outcome: string) => {
            if (isNoted) return
            isNoted = true
            requests.note({
              at: startedAt,
              service: name(),
              request: `${request.method} ${readablePath(request.url)}`,
              outcome,
              durationMs: Date.now() - startedAt
            })
          }
          yield* HttpEffect.appendPreResponseHandler((_, response) => {
            note(String(response.status))
            return Effect.succeed(response)
          })

          const unanswered = (outcome: string) => {
            note(outcome)
            return Effect.interruptible(Effect.never)
          }
          const drop = Effect.suspend(() => {
            dropped = { url: request.url, at: Date.now() }
            toIncomingMessage(request).socket.destroy()
            return unanswered("断线")
          })
          if (dropped?.url === request.url && startedAt - dropped.at < REPEATED_WITHIN_MS) return yield* drop

          const fault = takeCallFault(faults, request.url)
          if (fault === null) return yield* answer
          yield* Effect.interruptible(Effect.sleep(fault.delayMs ?? 0))
          if (fault.as === "slow") return yield* answer
          if (fault.as === "html") return PAGE_INSTEAD_OF_JSON
          if (fault.as === "half") return cutInHalf(yield* answer)
          if (fault.as === "silence") return yield* unanswered("无应答")
          if (fault.as === "drop-before" || fault.as === "drop-after") {
            if (fault.as === "drop-after") yield* answer
            return yield* drop
          }
          const { status, ...refusal } = refusalOf(fault)
          return HttpServerResponse.jsonUnsafe(refusalBody(refusal), { status })
        })
        return yield* openToPages(withFaults)
      }),
    { global: true }
  )
}

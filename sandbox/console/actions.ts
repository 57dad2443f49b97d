import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import type * as Schema from "effect/Schema"
import { isIPv4 } from "node:net"

export const refuse = (status: number, message: string) =>
  Effect.fail(HttpServerResponse.jsonUnsafe({ message }, { status }))

export const readBody = <A>(schema: Schema.ConstraintDecoder<A>) =>
  HttpServerRequest.schemaBodyJson(schema, { onExcessProperty: "error" }).pipe(
    Effect.catch((error) => refuse(400, error.message))
  )

export const param = (name: string) => Effect.map(HttpRouter.params, (params) => params[name] ?? "")

/**
 * Any site can have its own name lead to this machine, and would then pass for a page of it. Addresses, and names without a
 * dot, belong to no site.
 */
const isOfThisMachine = (host: string): boolean => {
  const name = host.replace(/:\d+$/, "")
  return isIPv4(name) || !name.includes(".")
}

const refuseUnless = (isFine: boolean) => (isFine ? Effect.void : refuse(403, "Use the console's own page."))

export const asJson = <A, R>(answer: Effect.Effect<A, HttpServerResponse.HttpServerResponse, R>) =>
  HttpServerRequest.HttpServerRequest.pipe(
    Effect.flatMap(({ headers }) => refuseUnless(isOfThisMachine(headers["host"] ?? ""))),
    Effect.andThen(answer),
    Effect.map((body) =>
      body === undefined ? HttpServerResponse.empty() : HttpServerResponse.jsonUnsafe(body)
    ),
    Effect.catch(Effect.succeed),
    Effect.map(HttpServerResponse.setHeader("cache-control", "no-store"))
  )

/** Something to do, for the console's own page and for programs, but not for other pages in the browser. */
export const action = <A, R>(
  method: "POST" | "PATCH" | "DELETE",
  address: `/${string}`,
  act: Effect.Effect<A, HttpServerResponse.HttpServerResponse, R>
) =>
  HttpRouter.add(
    method,
    address,
    asJson(
      Effect.gen(function* () {
        const { headers } = yield* HttpServerRequest.HttpServerRequest
        const { host, origin } = headers
        const from = headers["sec-fetch-site"] ?? "none"
        yield* refuseUnless(from === "same-origin" || from === "none")
        // Browsers send "sec-fetch-site" only to addresses that they trust. Another machine in the network has none of
        // these, so "origin" is checked as well.
        yield* refuseUnless(origin === undefined || origin === `http://${host}`)
        return yield* act
      })
    )
  )

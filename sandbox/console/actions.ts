import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import type * as Schema from "effect/Schema"

export const refuse = (status: number, message: string) =>
  Effect.fail(HttpServerResponse.jsonUnsafe({ message }, { status }))

export const readBody = <A>(schema: Schema.ConstraintDecoder<A>) =>
  HttpServerRequest.schemaBodyJson(schema, { onExcessProperty: "error" }).pipe(
    Effect.catch((error) => refuse(400, error.message))
  )

export const param = (name: string) => Effect.map(HttpRouter.params, (params) => params[name] ?? "")

export const asJson = <A, R>(answer: Effect.Effect<A, HttpServerResponse.HttpServerResponse, R>) =>
  answer.pipe(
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
        const from = headers["sec-fetch-site"] ?? "none"
        if (from !== "same-origin" && from !== "none")
          return yield* refuse(403, "Use the console's own page.")
        return yield* act
      })
    )
  )

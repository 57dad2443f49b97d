import * as Effect from "effect/Effect"
import * as FetchHttpClient from "effect/http/FetchHttpClient"
import * as Headers from "effect/http/Headers"
import * as HttpClient from "effect/http/HttpClient"
import * as Layer from "effect/Layer"

/** A proof of possession is as good as the key for the request it was made for: it must reach no log. */
const httpHeaderRedactionLayer = Layer.effect(
  Headers.CurrentRedactedNames,
  Effect.map(Headers.CurrentRedactedNames, (names) => [...names, "dpop"])
)

/** The platform's own fetch. Requests carry no trace headers, for which a browser would ask the computer first. */
export const remoteHttpClientLayer = (fetch: typeof globalThis.fetch) =>
  FetchHttpClient.layer.pipe(
    Layer.provide([
      Layer.succeed(FetchHttpClient.Fetch, fetch),
      Layer.succeed(HttpClient.TracerPropagationEnabled, false)
    ]),
    Layer.merge(httpHeaderRedactionLayer)
  )

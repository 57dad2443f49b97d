import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Socket from "effect/socket/Socket"
import { isolated } from "./builtApp.ts"

const pass = Effect.fnUntraced(function* (from: Socket.Socket, to: Socket.Socket) {
  const reader = yield* from.reader
  const writer = yield* to.writer
  return yield* Effect.forever(Effect.flatMap(reader.pull, writer.writeAll))
})

/**
 * The app as the bundler has it at this moment, with the socket over which it sends what changed.
 * The page comes from the same origin as otherwise, so that nothing about it differs.
 */
export const appFromBundler = (bundler: string) =>
  HttpRouter.add("*", "/*", (request) =>
    Effect.gen(function* () {
      const address = new URL(request.url, bundler)
      if (request.headers.upgrade === "websocket") {
        const page = yield* request.upgrade
        const changes = yield* Socket.makeWebSocket(address.href.replace("http", "ws"))
        yield* Effect.raceFirst(pass(page, changes), pass(changes, page)).pipe(Effect.ignore)
        return HttpServerResponse.empty()
      }
      const asked = new Request(address, yield* HttpServerRequest.toWeb(request))
      asked.headers.delete("host")
      asked.headers.set("accept-encoding", "identity")
      const answer = yield* Effect.tryPromise((signal) => fetch(asked, { signal }))
      return isolated(HttpServerResponse.fromWeb(answer))
    }).pipe(
      Effect.scoped,
      Effect.provide(Socket.layerWebSocketConstructorGlobal),
      Effect.catch(() =>
        Effect.succeed(HttpServerResponse.text("The bundler does not answer (yet).", { status: 502 }))
      )
    )
  )

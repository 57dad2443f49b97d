import * as NodeHttpServer from "@effect/platform-node/NodeHttpServer"
import * as Context from "effect/Context"
import * as Effect from "effect/Effect"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServer from "effect/http/HttpServer"
import type * as HttpServerError from "effect/http/HttpServerError"
import * as Layer from "effect/Layer"
import { createServer } from "node:http"

/** Open requests and sockets get this long to finish; a sandbox must be gone within a second. */
const SHUTDOWN_GRACE = "300 millis"

/**
 * Kept connections are closed by the client alone. If the server closed one, a busy phone might not notice, and send its
 * next request there.
 */
const makeServer = () => createServer({ keepAliveTimeout: 0 })

export interface Address {
  readonly host: string
  readonly port: number
}

/**
 * Serves routes at an address of their own for as long as the scope lasts, and answers with the
 * origin under which they are reached. Every call is a server of its own: one process can be
 * several computers.
 */
export const serve = Effect.fnUntraced(function* <E, R>(routes: Layer.Layer<never, E, R>, address: Address) {
  const server = NodeHttpServer.layer(makeServer, { ...address, gracefulShutdownTimeout: SHUTDOWN_GRACE })
  const context = yield* Layer.build(
    HttpRouter.serve(routes, { disableLogger: true, disableListenLog: true }).pipe(Layer.provideMerge(server))
  )
  const bound = Context.get(context, HttpServer.HttpServer).address
  if (bound._tag === "UnixPathAddress") return yield* Effect.die("a sandbox listens on the network")
  const everywhere = address.host === "0.0.0.0" || address.host === "::"
  return `http://${everywhere ? "localhost" : address.host}:${bound.port}`
})

/** What to tell the person who started the sandbox when an address cannot be had. */
export const serveErrorSentence = (
  { cause }: HttpServerError.ServeError,
  { host, port }: Address
): string => {
  const code = cause instanceof Error && "code" in cause ? cause.code : undefined
  switch (code) {
    case "EADDRINUSE":
      return `Port ${port} is already in use: stop the other program, or choose another port, as with "npm start -- --port 4311".`
    case "EACCES":
      return `Port ${port} needs special rights on this machine: choose one above 1023, as with "npm start -- --port 4311".`
    case "EADDRNOTAVAIL":
    case "ENOTFOUND":
      return `This machine has no address ${host}.`
    default:
      return `Could not listen on ${host}:${port}: ${cause instanceof Error ? cause.message : String(cause)}`
  }
}

import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import * as Effect from "effect/Effect"
import * as Headers from "effect/http/Headers"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Layer from "effect/Layer"
import * as RpcSerialization from "effect/rpc/RpcSerialization"
import * as RpcServer from "effect/rpc/RpcServer"
import type { Computer } from "./computer.ts"
import { rpcHandlers } from "./rpcHandlers.ts"
import { CONNECTION_HEADER } from "./socketCalls.ts"

/** The socket over which clients call the computer's methods. Who has no ticket gets no socket. */
export const socketRoute = (computer: Computer) =>
  HttpRouter.use(
    Effect.fnUntraced(function* (router) {
      const { protocol, httpEffect } = yield* RpcServer.makeProtocolWithHttpEffectWebsocket
      yield* RpcServer.make(WsRpcGroup, { disableTracing: true, disableFatalDefects: true }).pipe(
        Effect.provideService(RpcServer.Protocol, protocol),
        Effect.forkScoped
      )
      yield* router.add(
        "GET",
        "/ws",
        Effect.gen(function* () {
          const request = yield* HttpServerRequest.HttpServerRequest
          const ticket = new URL(request.url, "http://computer").searchParams.get("wsTicket")
          const session = ticket === null ? undefined : computer.access.takeTicket(ticket)
          if (session === undefined || computer.faults.now.refuseTickets) {
            return HttpServerResponse.empty({ status: 401 })
          }
          yield* computer.connections.hold(session, ({ key }) =>
            Effect.scoped(
              Effect.provideService(
                httpEffect,
                HttpServerRequest.HttpServerRequest,
                request.modify({ headers: Headers.set(request.headers, CONNECTION_HEADER, key) })
              )
            )
          )
          return HttpServerResponse.empty()
        })
      )
    })
  ).pipe(Layer.provide([rpcHandlers(computer), RpcSerialization.layerJson]))

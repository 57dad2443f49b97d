import { WsRpcGroup } from "@quarnix/contracts/rpc/wsRpcGroup"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as HttpRouter from "effect/http/HttpRouter"
import * as HttpServerRequest from "effect/http/HttpServerRequest"
import * as HttpServerResponse from "effect/http/HttpServerResponse"
import * as Layer from "effect/Layer"
import * as RpcSerialization from "effect/rpc/RpcSerialization"
import * as RpcServer from "effect/rpc/RpcServer"
import type { RecentRequests } from "../../console/recentRequests.ts"
import { callName } from "../../faults.ts"
import type { Computer } from "../computer.ts"
import type { ServedMethods } from "../computerFeature.ts"
import { isSubscription } from "./faultyAnswer.ts"
import { rpcHandlers } from "./rpcHandlers.ts"
import { CONNECTION_HEADER } from "./connections.ts"

const outcomeOf = (exit: Exit.Exit<unknown, unknown>) => {
  if (Exit.isSuccess(exit)) return "完成"
  return Cause.hasInterruptsOnly(exit.cause) ? "中断" : "失败"
}

/** Lets the console see every call. A subscription is seen when it begins. */
const attend =
  (computer: Computer, requests: RecentRequests) =>
  <A, E, R>(
    answer: Effect.Effect<A, E, R>,
    { payload, tag }: { readonly payload: unknown; readonly tag: string }
  ): Effect.Effect<A, E, R> =>
    Effect.suspend(() => {
      const at = Date.now()
      requests.keepInput(callName(tag, payload), payload)
      const note = (outcome: string) =>
        requests.note({
          at,
          service: computer.label,
          request: callName(tag, payload),
          outcome,
          durationMs: Date.now() - at
        })
      const rpc = WsRpcGroup.requests.get(tag)
      if (rpc !== undefined && isSubscription(rpc)) {
        note("订阅")
        return answer
      }
      return Effect.onExit(answer, (exit) => Effect.sync(() => note(outcomeOf(exit))))
    })

/** The socket over which clients call the computer's methods. Who has no ticket gets no socket. */
export const socketRoute = (
  computer: Computer,
  methods: ReadonlyArray<ServedMethods>,
  requests: RecentRequests
) => {
  const { access, connections, faults, streams } = computer
  return HttpRouter.use(
    Effect.fnUntraced(function* (router) {
      const { protocol, httpEffect } = yield* RpcServer.makeProtocolWithHttpEffectWebsocket
      yield* RpcServer.make(WsRpcGroup, {
        disableTracing: true,
        disableFatalDefects: true,
        onRequest: attend(computer, requests),
        onDisconnect: (clientId) => Effect.sync(() => streams.forget(clientId))
      }).pipe(
        Effect.provideService(
          RpcServer.Protocol,
          streams.watch(protocol, () => faults.isOn("silent-sockets"))
        ),
        Effect.forkScoped
      )
      connections.answer = (session, socket) =>
        connections.hold(session, ({ key }) =>
          Effect.scoped(
            Effect.provideService(httpEffect, HttpServerRequest.HttpServerRequest, {
              upgrade: socket,
              headers: { [CONNECTION_HEADER]: key }
            } as unknown as HttpServerRequest.HttpServerRequest)
          )
        )
      yield* router.add(
        "GET",
        "/ws",
        Effect.gen(function* () {
          const request = yield* HttpServerRequest.HttpServerRequest
          const ticket = new URL(request.url, "http://computer").searchParams.get("wsTicket")
          const session = ticket === null ? undefined : access.takeTicket(ticket)
          if (session === undefined) return HttpServerResponse.empty({ status: 401 })
          yield* connections.answer(session, Effect.orDie(request.upgrade))
          return HttpServerResponse.empty()
        })
      )
    })
  ).pipe(Layer.provide([rpcHandlers(computer, methods), RpcSerialization.layerJson]))
}

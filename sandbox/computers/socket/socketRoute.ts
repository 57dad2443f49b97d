import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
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
import { CONNECTION_HEADER } from "./connections.ts"
import { isSubscription } from "./faultyAnswer.ts"
import { rpcHandlers } from "./rpcHandlers.ts"

const outcomeOf = (exit: Exit.Exit<unknown, unknown>) => {
  if (Exit.isSuccess(exit)) return "完成"
  return Cause.hasInterruptsOnly(exit.cause) ? "中断" : "失败"
}

/** With these, clients follow what the computer has and how far it is, or say who they are. */
const ASKED_ALL_THE_TIME: ReadonlyArray<string> = [
  WS_METHODS.serverProbe,
  WS_METHODS.serverGetConfig,
  WS_METHODS.veskoraRegisterDevice,
  WS_METHODS.serverReportClientActivity,
  WS_METHODS.veskoraAttachmentsStatus,
  WS_METHODS.veskoraImagesProgress,
  WS_METHODS.veskoraReviewGet
]

interface Call {
  readonly headers: Readonly<Record<string, string | undefined>>
  readonly payload: unknown
  readonly tag: string
}

/** Lets the console see every call. A subscription is seen when it begins. */
const attend =
  (computer: Computer, methods: ReadonlyArray<ServedMethods>, requests: RecentRequests) =>
  <A, E, R>(answer: Effect.Effect<A, E, R>, { headers, payload, tag }: Call): Effect.Effect<A, E, R> =>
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
      const client = headers[CONNECTION_HEADER] ?? ""
      const isAmong = (list: "changes" | "reads") =>
        methods.some((each) => Object.hasOwn(each[list] ?? {}, tag))
      // Whoever gets a wrong answer, on purpose, may press "重试" at once.
      const isSound = computer.faults.now.on.length === 0
      if (isSound && isAmong("reads") && !ASKED_ALL_THE_TIME.includes(tag)) {
        requests.repetitions.note(client, tag, payload)
      }
      return Effect.onExit(answer, (exit) =>
        Effect.sync(() => {
          if (Exit.isFailure(exit) || isAmong("changes")) requests.repetitions.forget(client)
          // Once a file has come, the client looks whether its text was changed meanwhile.
          if (tag === WS_METHODS.veskoraCaseFilesReadChunk) {
            requests.repetitions.expectAgain(client, WS_METHODS.projectsReadFile)
          }
          note(outcomeOf(exit))
        })
      )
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
        onRequest: attend(computer, methods, requests),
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

import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as RpcClient from "effect/rpc/RpcClient"
import { RpcClientDefect, RpcClientError } from "effect/rpc/RpcClientError"
import { RequestId, ResponseExitDieEncoded } from "effect/rpc/RpcMessage"
import * as Socket from "effect/socket/Socket"
import type * as Stream from "effect/Stream"
import { inParts, type Receive } from "./longChunks.ts"
import type { silenceWatch } from "./silence.ts"

/** Every request and its types: a phone takes a moment to evaluate them, and its first screen does not wait for it. */
const loadWsRpcGroup = Effect.promise(() => import("@quarnix/contracts/rpc/wsRpcGroup"))

let calls = 0
/** Digits in a text. A computer may have an earlier version of the library, which takes and gives back no other ids of calls. */
const generateRequestId = () => RequestId(String(calls++))

const makeWsRpcProtocolClient = Effect.flatMap(loadWsRpcGroup, ({ WsRpcGroup }) =>
  RpcClient.make(WsRpcGroup, { generateRequestId })
)
export type WsRpcProtocolClient = Effect.Success<typeof makeWsRpcProtocolClient>

const UNDERSTOOD: ReadonlySet<unknown> = new Set([
  "Chunk",
  "Exit",
  "Defect",
  "ClientProtocolError",
  "Request"
])

/**
 * The library's client ignores a message that it can't read, and the computer waits for ever to hear that it was received.
 * So such a message ends the call that it names, or all calls if it is no message at all.
 */
const endingUnreadCalls =
  (clientId: number, send: RpcClient.Protocol["Service"]["send"], receive: Receive): Receive =>
  (message) => {
    const { _tag, requestId } = message as { readonly _tag?: unknown; readonly requestId?: RequestId }
    if (UNDERSTOOD.has(_tag)) return receive(message)
    const detail = "The computer sent a message that cannot be read."
    if (requestId !== undefined) {
      return Effect.andThen(
        receive(ResponseExitDieEncoded({ requestId, encodedDefect: detail })),
        Effect.ignore(send(clientId, { _tag: "Interrupt", requestId }))
      )
    }
    if (typeof _tag === "string") return Effect.void
    const reason = new RpcClientDefect({ message: detail, cause: null })
    return receive({ _tag: "ClientProtocolError", error: new RpcClientError({ reason }) })
  }

/** Files and recordings are texts in the payload of a call. Everything else in it is short. */
const textLengthOf = (payload: unknown): number =>
  Object.values(payload ?? {}).reduce((sum, value) => sum + (typeof value === "string" ? value.length : 0), 0)

/**
 * An RPC client with an `end`, to be run when the connection is over. Calls that still wait then fail with a lost socket.
 * If the client was only closed, they would count as cancelled, which nobody is told of.
 */
export const clientThatEnds = Effect.fnUntraced(function* (
  protocol: RpcClient.Protocol["Service"],
  { answer, ask }: ReturnType<typeof silenceWatch>
) {
  let deliver: Receive = () => Effect.void
  const client = yield* Effect.provideService(makeWsRpcProtocolClient, RpcClient.Protocol, {
    ...protocol,
    send: (clientId, message, ...rest) => {
      // The answer to a command is short: a long silence after one means a lost connection, not a long answer.
      if (message._tag === "Request" && message.tag !== ORCHESTRATION_WS_METHODS.dispatchCommand) {
        ask(message.id, textLengthOf(message.payload))
      }
      return protocol.send(clientId, message, ...rest)
    },
    run: (clientId, receive) => {
      deliver = receive
      const read = endingUnreadCalls(clientId, protocol.send, inParts(receive))
      return protocol.run(clientId, (message) => {
        if ("requestId" in message) answer(message.requestId)
        return read(message)
      })
    }
  })
  const error = new RpcClientError({ reason: new Socket.SocketCloseError({ code: 1000 }) })
  return { client, end: Effect.suspend(() => deliver({ _tag: "ClientProtocolError", error })) }
})

type ConfigSubscription = WsRpcProtocolClient[typeof WS_METHODS.subscribeServerConfig]
export type ConfigInput = Parameters<ConfigSubscription>[0]
export type ConfigStreamError = Stream.Error<ReturnType<ConfigSubscription>>

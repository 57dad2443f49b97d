import * as Arr from "effect/Array"
import * as Effect from "effect/Effect"
import type * as RpcClient from "effect/rpc/RpcClient"

export type Receive = Parameters<RpcClient.Protocol["Service"]["run"]>[1]

const AT_ONCE = 500

/** Not 0, for which no timer is set: the phone would not answer touches in between. */
const PAUSE_MS = 1

/**
 * Splits a very long message into parts, and lets the phone answer touches in between: after an hour away, thousands of
 * events come in one message. Later messages wait until all parts are done.
 */
export const inParts =
  (receive: Receive): Receive =>
  (message) => {
    if (message._tag !== "Chunk" || message.values.length <= AT_ONCE) return receive(message)
    return Effect.forEach(
      Arr.chunksOf(message.values, AT_ONCE),
      (values) => Effect.andThen(receive({ ...message, values }), Effect.sleep(PAUSE_MS)),
      { discard: true }
    )
  }

import * as Arr from "effect/Array"
import * as Effect from "effect/Effect"
import type * as RpcClient from "effect/rpc/RpcClient"

export type Receive = Parameters<RpcClient.Protocol["Service"]["run"]>[1]

const AT_ONCE = 500

/** Not 0, for which no timer is set: the phone would go on without looking up. */
const PAUSE_MS = 1

/**
 * What a phone has missed in an hour comes at once, thousands of events in one message. It reads them in parts, and
 * answers touches in between. Whatever comes behind that message waits for it as before.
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

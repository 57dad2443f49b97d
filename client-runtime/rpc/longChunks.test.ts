import { assert, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import { RequestId } from "effect/rpc/RpcMessage"
import { inParts } from "./longChunks.ts"

it.live("a message of thousands of events holds up nothing else", () =>
  Effect.gen(function* () {
    const values = Array.from({ length: 1200 }, (_, index) => index)
    const received: Array<unknown> = []
    const seenMeanwhile: Array<number> = []
    const timer = setInterval(() => seenMeanwhile.push(received.length))
    const read = inParts((message) =>
      Effect.sync(() => void (message._tag === "Chunk" && received.push(...message.values)))
    )
    yield* read({ _tag: "Chunk", requestId: RequestId(1), values: values as never })
    clearInterval(timer)
    assert.deepStrictEqual(received, values)
    assert.isTrue(seenMeanwhile.some((count) => count > 0 && count < values.length))
  })
)

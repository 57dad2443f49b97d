import { setTimeout as pause } from "node:timers/promises"
import type { Answer } from "./answer.ts"

const SAID_AT_ONCE = 4

const encoder = new TextEncoder()

const event = (data: unknown) =>
  encoder.encode(`data: ${typeof data === "string" ? data : JSON.stringify(data)}\n\n`)

const delta = (change: object, finish_reason: string | null = null) =>
  event({ choices: [{ index: 0, delta: change, finish_reason }] })

const piecesOf = (text: string): ReadonlyArray<string> => {
  const characters = Array.from(text)
  return Array.from({ length: Math.ceil(characters.length / SAID_AT_ONCE) }, (_, index) =>
    characters.slice(index * SAID_AT_ONCE, (index + 1) * SAID_AT_ONCE).join("")
  )
}

/** Cuts within the last character, which takes three bytes or four. */
const tornInTwo = (bytes: Uint8Array): ReadonlyArray<Uint8Array> => {
  const cut = bytes.findLastIndex((byte) => byte >= 0x80)
  return [bytes.subarray(0, cut), bytes.subarray(cut)]
}

/** An answer as it crosses the wire. `paceMs` pass between two pieces of it. */
export async function* chatStream(answer: Answer, paceMs: number): AsyncGenerator<Uint8Array, void> {
  let calls = 0
  let step = answer.next()
  for (; step.done !== true; step = answer.next()) {
    const { value } = step
    switch (value.do) {
      case "say":
        for (const content of piecesOf(value.text)) {
          for (const bytes of value.isTorn === true ? tornInTwo(delta({ content })) : [delta({ content })]) {
            yield bytes
            await pause(paceMs)
          }
        }
        break
      case "think":
        yield delta({ reasoning_content: value.text })
        break
      case "call": {
        // The name comes first, and the input in pieces that are no JSON by themselves.
        const input = JSON.stringify(value.input)
        const index = calls++
        yield delta({
          tool_calls: [{ index, id: `call_${index}`, function: { name: value.tool, arguments: "" } }]
        })
        for (const part of [input.slice(0, 5), input.slice(5)]) {
          yield delta({ tool_calls: [{ index, function: { arguments: part } }] })
        }
        break
      }
      case "wait":
        await pause(value.ms)
        break
      case "fail":
        yield event({ error: { code: value.code, message: "The model stopped." } })
        return
      case "fall silent":
        return
    }
  }
  yield delta({}, step.value ?? (calls > 0 ? "tool_calls" : "stop"))
  yield event({ choices: [], usage: { prompt_tokens: 900, completion_tokens: 120 } })
  yield event("[DONE]")
}

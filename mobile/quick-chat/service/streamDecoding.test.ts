import { expect, it } from "vitest"
import { consumeSseChunk, NOTHING_DECODED } from "./sseDecoder"
import { decodeOpenAiSseData } from "./streamEvents"

const STREAM = `: hello\r\nevent: x\r\ndata: {"a":1}\r\n\r\ndata:  two\ndata:lines\n\n\n\ndata:[DONE]`

it("reads the same events wherever the stream is cut", () => {
  for (let cut = 0; cut <= STREAM.length; cut += 1) {
    const first = consumeSseChunk(NOTHING_DECODED, STREAM.slice(0, cut))
    const second = consumeSseChunk(first.state, STREAM.slice(cut), true)
    expect([...first.data, ...second.data]).toEqual(['{"a":1}', " two\nlines", "[DONE]"])
  }
})

it.each([
  ["[DONE] ", { done: true, events: [] }],
  ["half of {", { done: false, events: [] }],
  ['{"error":{"code":"quota_exhausted"},"choices":[{"delta":{"content":"a"}}]}', ["error"]],
  [
    '{"usage":{},"choices":[{"delta":{"content":"a","reasoning":"b","tool_calls":[{"function":{"name":"f"}}]},"finish_reason":"stop"}]}',
    ["finish", "text", "reasoning", "tool_call", "finish"]
  ],
  ['{"choices":[{"delta":{"content":"","tool_calls":null},"finish_reason":null}]}', []]
])("decodes %s", (data, expected) => {
  const decoded = decodeOpenAiSseData(data)
  expect(Array.isArray(expected) ? decoded.events.map(({ type }) => type) : decoded).toEqual(expected)
})

import type { QuickToolCall } from "@quarnix/contracts/ai/aiService"
import { fieldsOf, type JsonObject } from "@quarnix/shared/jsonFields"

/** One step of an answer that is being written. */
export type QuickStreamEvent =
  | { readonly type: "text" | "reasoning"; readonly text: string }
  /** A piece of a call. The pieces of one call have the same index, and only the first need say who is called. */
  | {
      readonly type: "tool_call"
      readonly index: number
      readonly id?: string
      readonly name?: string
      readonly arguments?: string
    }
  /** The end of an answer. With `finishReason` null, the event only reports the usage. */
  | { readonly type: "finish"; readonly finishReason: string | null; readonly usage?: unknown }
  | { readonly type: "error"; readonly message?: string; readonly code?: string }

const listOf = (value: unknown): ReadonlyArray<unknown> => (Array.isArray(value) ? value : [])

/** The named fields whose value is a text. */
const texts = <Name extends string>(fields: JsonObject, ...names: ReadonlyArray<Name>) =>
  Object.fromEntries(
    names.flatMap((name) => (typeof fields[name] === "string" ? [[name, fields[name]]] : []))
  ) as { readonly [Key in Name]?: string }

const said = (type: "text" | "reasoning", text: unknown): ReadonlyArray<QuickStreamEvent> =>
  typeof text === "string" && text !== "" ? [{ type, text }] : []

const callPiece = (value: unknown): QuickStreamEvent => {
  const piece = fieldsOf(value)
  const { index } = piece
  return {
    type: "tool_call",
    index: typeof index === "number" ? index : 0,
    ...texts(piece, "id"),
    ...texts(fieldsOf(piece["function"]), "name", "arguments")
  }
}

const eventsIn = (chunk: JsonObject): ReadonlyArray<QuickStreamEvent> => {
  if ("error" in chunk) return [{ type: "error", ...texts(fieldsOf(chunk["error"]), "message", "code") }]
  const choice = fieldsOf(listOf(chunk["choices"])[0])
  const delta = fieldsOf(choice["delta"])
  const { finish_reason: finishReason } = choice
  return [
    ...("usage" in chunk ? [{ type: "finish", finishReason: null, usage: chunk["usage"] } as const] : []),
    ...said("text", delta["content"]),
    ...said("reasoning", delta["reasoning_content"]),
    ...said("reasoning", delta["reasoning"]),
    ...listOf(delta["tool_calls"]).map(callPiece),
    ...(typeof finishReason === "string" ? [{ type: "finish", finishReason } as const] : [])
  ]
}

/** Reads the data of one event. Invalid JSON gives no events. */
export const decodeOpenAiSseData = (
  data: string
): { readonly done: boolean; readonly events: ReadonlyArray<QuickStreamEvent> } => {
  if (data.trim() === "[DONE]") return { done: true, events: [] }
  try {
    return { done: false, events: eventsIn(fieldsOf(JSON.parse(data))) }
  } catch {
    return { done: false, events: [] }
  }
}

/** The calls that were put together from their pieces, in the model's order. */
export const toolCallsFromMap = (calls: ReadonlyMap<number, QuickToolCall>): ReadonlyArray<QuickToolCall> =>
  [...calls].toSorted(([a], [b]) => a - b).map(([, call]) => call)

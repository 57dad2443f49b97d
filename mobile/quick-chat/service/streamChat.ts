import {
  AI_PATHS,
  type ChatRequest,
  type QuickChatMessage,
  type QuickToolDefinition
} from "@quarnix/contracts/ai/aiService"
import { uuidv4 } from "../../persistence/identifiers"
import { askAiService, tokenOrSignIn } from "./aiRequest"
import { askForQuotesAgain, creditFor } from "./creditQuote"
import { QuickChatApiError, quickChatResponseError, refusalCodeIn, refusedBecause } from "./quickChatApiError"
import { consumeSseChunk, NOTHING_DECODED } from "./sseDecoder"
import { decodeOpenAiSseData, type QuickStreamEvent } from "./streamEvents"
import { withinTime } from "./withinTime"

/** The output limit to request if a model does not state its own. */
export const QUICK_DEFAULT_MAX_OUTPUT_TOKENS = 8192

/** After this silence the connection counts as lost: a phone is not always told. */
const LONGEST_SILENCE_MS = 120_000
/** Before its first word, a model may think for minutes and say nothing of it. Some offices' proxies pass on whole answers only. */
const LONGEST_THOUGHT_MS = 300_000

const NOT_REACHED = "没能连上服务，检查一下网络。"
const BROKEN_OFF = "连接中断了，这轮没答完。已生成的部分留在上面。"

export interface ChatStream {
  readonly requestId?: string
  readonly model: string
  readonly messages: ReadonlyArray<QuickChatMessage>
  readonly maxTokens?: number
  readonly tools?: ReadonlyArray<QuickToolDefinition> | undefined
  readonly signal?: AbortSignal
  /** Called with each event as it arrives, but for errors: they end the answer. */
  readonly onEvent: (event: Exclude<QuickStreamEvent, { readonly type: "error" }>) => void
}

const begin = async (
  { maxTokens = QUICK_DEFAULT_MAX_OUTPUT_TOKENS, messages, model, requestId, signal, tools }: ChatStream,
  token: string
): Promise<ReadableStream<Uint8Array>> => {
  const asked: ChatRequest = {
    model,
    messages,
    stream: true,
    max_tokens: maxTokens,
    ...(tools !== undefined && { tools })
  }
  const request = { token, signal, requestId: requestId ?? uuidv4() }
  const credit = await withinTime(
    { limitMs: LONGEST_SILENCE_MS, signal, tooLate: NOT_REACHED, otherwise: NOT_REACHED },
    (ending) => creditFor({ ...request, signal: ending, body: asked })
  )
  const response = await askAiService({ ...request, path: AI_PATHS.chat, body: { ...asked, ...credit } })
  if (!response.ok) {
    askForQuotesAgain()
    throw await quickChatResponseError(response, token)
  }
  if (response.body === null) throw new QuickChatApiError("服务未返回流式内容，请稍后重试。")
  return response.body
}

/** The text of a body as it comes. Characters that were cut in two are whole again. */
async function* textsOf(
  reader: ReadableStreamDefaultReader<Uint8Array>,
  signal: AbortSignal | undefined,
  longestMs: () => number
) {
  const decoder = new TextDecoder()
  for (;;) {
    const timer = setTimeout(() => void reader.cancel().catch(() => undefined), longestMs())
    const { done, value } = await reader
      .read()
      .catch((error: unknown) => {
        throw signal?.aborted === true ? error : new QuickChatApiError(BROKEN_OFF)
      })
      .finally(() => clearTimeout(timer))
    yield { text: decoder.decode(value, { stream: !done }), isLast: done }
    if (done) return
  }
}

const follow = async (
  body: ReadableStream<Uint8Array>,
  { onEvent, signal }: ChatStream,
  token: string
): Promise<void> => {
  const reader = body.getReader()
  let state = NOTHING_DECODED
  /** What came before the model's first word. */
  let preface = ""
  let hasBegun = false
  try {
    for await (const { isLast, text } of textsOf(reader, signal, () =>
      hasBegun ? LONGEST_SILENCE_MS : LONGEST_THOUGHT_MS
    )) {
      const decoded = consumeSseChunk(state, text, isLast)
      state = decoded.state
      if (!hasBegun) preface += text
      for (const data of decoded.data) {
        const { done, events } = decodeOpenAiSseData(data)
        if (done) return
        for (const event of events) {
          if (event.type === "error") throw refusedBecause({ code: event.code }, token)
          hasBegun = true
          onEvent(event)
        }
      }
    }
  } finally {
    // Whatever the service still sends is of no use to anyone.
    void reader.cancel().catch(() => undefined)
  }
  // A refusal may have the status of a success. It is all that comes then.
  const code = refusalCodeIn(preface)
  if (code !== undefined) throw refusedBecause({ code }, token)
  // Only the service can say that an answer is whole.
  throw new QuickChatApiError(BROKEN_OFF)
}

/** Ends with the given signal, or after the longest thought. The returned timer has to be cleared once there is an answer. */
const untilSilent = (signal: AbortSignal | undefined) => {
  const ending = new AbortController()
  const giveUp = () => ending.abort()
  if (signal?.aborted === true) giveUp()
  signal?.addEventListener("abort", giveUp)
  return { signal: ending.signal, timer: setTimeout(giveUp, LONGEST_THOUGHT_MS) }
}

/** Has a model answer. Resolves once the service says that the answer is over. */
export const streamChat = async (chat: ChatStream): Promise<void> => {
  const failing = (message: string) => (error: unknown) => {
    throw error instanceof QuickChatApiError || chat.signal?.aborted === true
      ? error
      : new QuickChatApiError(message)
  }
  const token = tokenOrSignIn()
  const { signal, timer } = untilSilent(chat.signal)
  const body = await begin({ ...chat, signal }, token)
    .catch(failing(NOT_REACHED))
    .finally(() => clearTimeout(timer))
  await follow(body, chat, token).catch(failing("这一轮没能完成。"))
}

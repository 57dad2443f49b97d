import type { QuickChatMessage, QuickToolCall } from "@quarnix/contracts/ai/aiService"
import type { QuickTurnStep } from "@quarnix/contracts/ai/quickConversation"
import { accountServiceErrorMessage } from "../../account/accountErrors"
import type { QuickChatModel } from "../service/listModels"
import { QuickChatApiError } from "../service/quickChatApiError"
import { QUICK_DEFAULT_MAX_OUTPUT_TOKENS, streamChat } from "../service/streamChat"
import { type QuickStreamEvent, toolCallsFromMap } from "../service/streamEvents"
import { createQuickToolExecutor } from "../tools/quickToolExecutor"
import { quickChatToolsForModel } from "../tools/toolDefinitions"
import { quickToolStartedStep, STEP_FAILED } from "../tools/toolSteps"

/** How many requests of one turn may ask for lookups. */
const MAX_TOOL_ROUNDS = 6
/** How often an answer that was cut off goes on. */
const QUICK_LENGTH_CONTINUATIONS = 2
const QUICK_CONTINUATION_PROMPT = "继续，从上次中断处接着写，不要重复已写内容，不要加开场白"
const QUICK_LENGTH_WARNING = "回答达到长度上限，可能不完整"
const QUICK_BROKEN_OFF_WARNING = "回答中途停止，可能不完整"
/**
 * The reasons with which a complete answer ends. Some services give none. Any other reason, such as "content_filter", means that
 * the answer broke off.
 */
const REASONS_OF_WHOLE_ANSWERS: ReadonlyArray<string> = ["", "stop"]

/** What has been written of an answer so far. */
interface AnswerDraft {
  readonly text: string
  readonly steps: ReadonlyArray<QuickTurnStep>
}

export interface AnswerToWrite {
  readonly turnId: string
  readonly model: QuickChatModel
  readonly messages: ReadonlyArray<QuickChatMessage>
  readonly signal: AbortSignal
  /** Called with the whole draft after each piece. */
  readonly onDraft: (draft: AnswerDraft) => void
  /** Called when a request is over and another one follows. */
  readonly onPause: () => void
}

type CallPiece = Extract<QuickStreamEvent, { readonly type: "tool_call" }>

const isJson = (text: string): boolean => {
  try {
    return JSON.parse(text) !== undefined
  } catch {
    return false
  }
}

/** Some services give all calls of an answer the same index. Others send each piece of one call with another id. */
const beginsAnother = ({ id, name }: CallPiece, call: QuickToolCall): boolean =>
  Boolean(id && name) && id !== call.id && isJson(call.function.arguments)

const withPiece = (call: QuickToolCall | undefined, piece: CallPiece): QuickToolCall => ({
  id: piece.id || call?.id || `call_${piece.index}`,
  type: "function",
  function: {
    name: piece.name || call?.function.name || "",
    arguments: (call?.function.arguments ?? "") + (piece.arguments ?? "")
  }
})

/** Statuses after which no other lookup can succeed either, such as a used-up quota. */
const FATAL_STATUSES: ReadonlyArray<number | undefined> = [401, 402, 409, 413, 429]

const isFatal = (error: unknown): boolean =>
  error instanceof QuickChatApiError &&
  (accountServiceErrorMessage(error.code) !== undefined || FATAL_STATUSES.includes(error.status))

/**
 * Has a model write an answer. The model may look things up in between, and continues if it reached the length limit. Rejects
 * with the reason if the answer breaks off. By then, `onDraft` has received everything that was written.
 */
export const writeAnswer = async ({
  messages: context,
  model,
  onDraft,
  onPause,
  signal,
  turnId
}: AnswerToWrite): Promise<void> => {
  const messages = [...context]
  const execute = createQuickToolExecutor(signal)
  let draft: AnswerDraft = { text: "", steps: [] }
  let toolRounds = 0
  let continuations = 0
  let isNewPart = false

  const write = (change: Partial<AnswerDraft>) => {
    draft = { ...draft, ...change }
    onDraft(draft)
  }
  const refuseStopped = () => {
    if (signal.aborted) throw new Error("The answer was stopped")
  }

  const ask = async (requests: number) => {
    const earlierCalls: Array<QuickToolCall> = []
    const calls = new Map<number, QuickToolCall>()
    const round = { text: "", reasoning: "", finishReason: "" }
    await streamChat({
      requestId: `${turnId}:model:${requests}`,
      model: model.id,
      messages,
      maxTokens: model.maxOutputTokens ?? QUICK_DEFAULT_MAX_OUTPUT_TOKENS,
      tools: toolRounds < MAX_TOOL_ROUNDS ? quickChatToolsForModel(model) : undefined,
      signal,
      onEvent: (event) => {
        switch (event.type) {
          case "text": {
            const gap = isNewPart && draft.text !== "" ? "\n\n" : ""
            isNewPart = false
            round.text += event.text
            return write({ text: draft.text + gap + event.text })
          }
          case "reasoning":
            round.reasoning += event.text
            return
          case "tool_call": {
            let call = calls.get(event.index)
            if (call !== undefined && beginsAnother(event, call)) {
              earlierCalls.push(call)
              call = undefined
            }
            return void calls.set(event.index, withPiece(call, event))
          }
          case "finish":
            round.finishReason = event.finishReason ?? round.finishReason
        }
      }
    })
    return { ...round, calls: [...earlierCalls, ...toolCallsFromMap(calls)] }
  }

  /** Runs a tool, and returns its result for the model. */
  const lookUp = async ({ function: { arguments: json, name } }: QuickToolCall, requestId: string) => {
    refuseStopped()
    const before = draft.steps
    const started = quickToolStartedStep(name, json)
    write({ steps: [...before, started] })
    try {
      const { content, step } = await execute(name, JSON.parse(json), requestId)
      write({ steps: [...before, step] })
      return content
    } catch (error) {
      write({ steps: [...before, { ...started, detail: STEP_FAILED }] })
      if (signal.aborted || isFatal(error)) throw error
      return `工具执行失败：${(error instanceof Error && error.message) || "参数无效"}`
    }
  }

  for (let requests = 0; ; requests += 1) {
    refuseStopped()
    const { calls, finishReason, reasoning, text } = await ask(requests)
    if (calls.length > 0) {
      if (!model.supportsTools || toolRounds === MAX_TOOL_ROUNDS) {
        throw new Error("工具调用次数已达上限，请重试或换一个模型。")
      }
      toolRounds += 1
      messages.push({
        role: "assistant",
        content: text || null,
        ...(reasoning !== "" && { reasoning_content: reasoning }),
        tool_calls: calls
      })
      for (const [index, call] of calls.entries()) {
        const content = await lookUp(call, `${turnId}:tool:${toolRounds}:${index}`)
        messages.push({ role: "tool", tool_call_id: call.id, content })
      }
      isNewPart ||= text !== ""
    } else {
      if (draft.text.trim() === "") throw new Error("模型没有返回内容")
      if (finishReason !== "length") {
        // Text that was written before the last lookup is no answer.
        const isWhole = REASONS_OF_WHOLE_ANSWERS.includes(finishReason) && !isNewPart
        return isWhole ? undefined : write({ text: `${draft.text}\n\n${QUICK_BROKEN_OFF_WARNING}` })
      }
      if (continuations === QUICK_LENGTH_CONTINUATIONS) {
        return write({ text: `${draft.text}\n\n${QUICK_LENGTH_WARNING}` })
      }
      continuations += 1
      messages.push(
        { role: "assistant", content: text },
        { role: "user", content: QUICK_CONTINUATION_PROMPT }
      )
    }
    onPause()
  }
}

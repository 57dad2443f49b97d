import type { QuickChatMessage } from "@quarnix/contracts/ai/aiService"
import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import type { QuickChatModel } from "../service/listModels"
import { QUICK_DEFAULT_MAX_OUTPUT_TOKENS } from "../service/streamChat"
import type { QuickStoredTurn } from "../store/quickConversations"

/** For a model that does not say how much it can read. */
const DEFAULT_CONTEXT_TOKENS = 64_000
const CHARACTERS_PER_TOKEN = 1.5

const KINDS = { file: "文件", image: "照片" } as const

/** A question with what was read in its attachments. */
const userContent = ({ attachments, text }: QuickTurn["user"]): string =>
  [
    text,
    ...attachments.map(({ kind, name, ocrText }) => ocrText && `【${KINDS[kind]}：${name}】\n${ocrText}`)
  ]
    .filter((part) => part)
    .join("\n\n")

const lengthOf = (messages: ReadonlyArray<QuickChatMessage>) =>
  messages.reduce((sum, { content }) => sum + (content?.length ?? 0), 0)

/** What a model is told of a conversation. Where it is too much, the oldest turns are left out. */
export const buildQuickContextMessages = (
  earlier: ReadonlyArray<QuickStoredTurn>,
  question: QuickTurn["user"],
  {
    contextWindow = DEFAULT_CONTEXT_TOKENS,
    maxOutputTokens = QUICK_DEFAULT_MAX_OUTPUT_TOKENS
  }: QuickChatModel,
  systemPrompt: string
): ReadonlyArray<QuickChatMessage> => {
  const system: QuickChatMessage = { role: "system", content: systemPrompt }
  const asked: QuickChatMessage = { role: "user", content: userContent(question) }
  const room = Math.max(contextWindow - maxOutputTokens, 1) * CHARACTERS_PER_TOKEN
  const exchanges = earlier
    .filter(({ status, turn }) => status === "completed" && turn.answer.status === "completed")
    .map(({ turn }): ReadonlyArray<QuickChatMessage> => [
      { role: "user", content: userContent(turn.user) },
      { role: "assistant", content: turn.answer.text }
    ])
  let length = lengthOf([system, asked, ...exchanges.flat()])
  while (length > room && exchanges.length > 0) length -= lengthOf(exchanges.shift()!)
  return [system, ...exchanges.flat(), asked]
}

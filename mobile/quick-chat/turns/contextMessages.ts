import type { QuickChatMessage } from "@quarnix/contracts/ai/aiService"
import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { isSameQuestion } from "../feed/lastAttempts"
import type { QuickChatModel } from "../service/listModels"
import { QUICK_DEFAULT_MAX_OUTPUT_TOKENS } from "../service/streamChat"
import type { QuickStoredTurn } from "../store/quickConversations"

/** The context length to assume if a model does not state its own. */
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

/** Tells the model that turns are missing. It would else answer as if the contract in them had never existed. */
const tellOfLeftOut = (count: number, why: string): string =>
  count === 0
    ? ""
    : `\n\n这段对话较早的 ${count} 轮（连同其中的材料）因${why}没有附上。问题涉及其中内容时，先说明你已看不到，请用户重新附上，不要猜测。`

/** The messages of a conversation for the model. If they are too long, the oldest turns are left out, and a note says so. */
export const buildQuickContextMessages = (
  earlier: ReadonlyArray<QuickStoredTurn>,
  question: QuickTurn["user"],
  {
    contextWindow = DEFAULT_CONTEXT_TOKENS,
    maxOutputTokens = QUICK_DEFAULT_MAX_OUTPUT_TOKENS
  }: QuickChatModel,
  systemPrompt: string
): ReadonlyArray<QuickChatMessage> => {
  const asked: QuickChatMessage = { role: "user", content: userContent(question) }
  const room = Math.max(contextWindow - maxOutputTokens, 1) * CHARACTERS_PER_TOKEN
  const isAnswered = ({ status, turn }: QuickStoredTurn) =>
    status === "completed" && turn.answer.status === "completed"
  const answered = earlier.filter(isAnswered)
  // A question that was asked again is not missing.
  const told = [...answered.map(({ turn }) => turn.user), question]
  const brokenOff = earlier.filter(
    (each) => !isAnswered(each) && !told.some((other) => isSameQuestion(other, each.turn.user))
  )
  const exchanges = answered.map(({ turn }): ReadonlyArray<QuickChatMessage> => [
    { role: "user", content: userContent(turn.user) },
    { role: "assistant", content: turn.answer.text }
  ])
  let length = systemPrompt.length + lengthOf([asked, ...exchanges.flat()])
  let leftOut = 0
  while (length > room && exchanges.length > 0) {
    length -= lengthOf(exchanges.shift()!)
    leftOut += 1
  }
  const content = systemPrompt + tellOfLeftOut(leftOut, "篇幅") + tellOfLeftOut(brokenOff.length, "回答中断")
  return [{ role: "system", content }, ...exchanges.flat(), asked]
}

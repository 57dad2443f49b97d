import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import type { QuickChatModel } from "../service/listModels"
import { QUICK_DEFAULT_MAX_OUTPUT_TOKENS, streamChat } from "../service/streamChat"
import { quickChatDatabase } from "../store/quickChatDatabase"
import { getQuickConversation, type QuickConversationDetail } from "../store/quickConversations"
import { updateQuickTitleIfUnchanged } from "../store/quickTitleChanges"
import { QUICK_PLACEHOLDER_TITLE, quickTitleFrom } from "../store/quickTitles"

const TIME_LIMIT_MS = 15_000

const INSTRUCTION =
  "你为一个法律工作台的会话拟标题。只输出标题本身：中文优先、不超过 16 个字、名词短语、不带引号书名号和标点。"

/** For a conversation whose first answer did not come to its end: how its first question begins. */
export const fallbackTitle = ({ turns }: Pick<QuickConversationDetail, "turns">, question: string): string =>
  quickTitleFrom(turns[0]?.turn.user.text ?? question)

/** Whether nobody has named the conversation yet, neither a user nor a model. */
export const wantsTitle = ({ meta, turns }: QuickConversationDetail): boolean => {
  const { createdAt, title, titleUpdatedAt } = meta
  const [first] = turns
  if (title === QUICK_PLACEHOLDER_TITLE && titleUpdatedAt === createdAt) return true
  return (
    first !== undefined &&
    first.status !== "completed" &&
    title === fallbackTitle({ turns }, "") &&
    titleUpdatedAt === first.turn.answer.completedAt
  )
}

const MARKS = "[\"'“”「」《》]+"

const cleanedTitle = (answer: string, question: string): string => {
  const title = answer
    .trim()
    .replace(new RegExp(`^${MARKS}|${MARKS}$`, "g"), "")
    .trim()
  return quickTitleFrom(title || question)
}

/**
 * Has the model think of a title. It may take its time: until then the conversation has no name. One that got a name while
 * its answer was written needs no other, which would have to be paid for.
 */
export const nameConversation = async (
  turn: QuickTurn,
  model: QuickChatModel,
  expected: string,
  account: string
): Promise<void> => {
  const conversation = await getQuickConversation(turn.conversationId).catch(() => null)
  if (conversation?.meta.titleUpdatedAt !== expected) return
  const giving = new AbortController()
  const giveUp = () => giving.abort()
  const timer = setTimeout(giveUp, TIME_LIMIT_MS)
  // The question must not be sent in the name of whoever signs in next.
  const stay = quickChatDatabase.beforeClosing(giveUp)
  const question = turn.user.text
  let answer = ""
  await streamChat({
    requestId: `${turn.id}:title`,
    model: model.id,
    maxTokens: model.maxOutputTokens ?? QUICK_DEFAULT_MAX_OUTPUT_TOKENS,
    messages: [
      { role: "system", content: INSTRUCTION },
      {
        role: "user",
        content: `问题：${question.slice(0, 400)}\n回答摘录：${turn.answer.text.slice(0, 200)}\n\n请拟标题。`
      }
    ],
    signal: giving.signal,
    onEvent: (event) => {
      if (event.type === "text") answer += event.text
    }
  }).catch(() => undefined)
  clearTimeout(timer)
  stay()
  await updateQuickTitleIfUnchanged({
    conversationId: turn.conversationId,
    expected,
    title: cleanedTitle(answer, question),
    account
  }).catch(() => undefined)
}

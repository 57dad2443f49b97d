import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import type { QuickChatModel } from "../service/listModels"
import { QUICK_DEFAULT_MAX_OUTPUT_TOKENS, streamChat } from "../service/streamChat"
import { quickChatDatabase } from "../store/quickChatDatabase"
import { getQuickConversation, type QuickConversationDetail } from "../store/quickConversations"
import { setQuickTitleFallbackIfUnchanged, updateQuickTitleIfUnchanged } from "../store/quickTitleChanges"
import { QUICK_PLACEHOLDER_TITLE, quickTitleFrom } from "../store/quickTitles"

const TIME_LIMIT_MS = 15_000

const INSTRUCTION =
  "你为一个法律工作台的会话拟标题。只输出标题本身：中文优先、不超过 16 个字、名词短语、不带引号书名号和标点。"

/**
 * What a conversation is called until a model has thought of a title: as its first question begins. It has that name at
 * once, since the app may end at any moment.
 */
export const nameByQuestion = (
  { titleUpdatedAt }: QuickConversationMeta,
  { conversationId, user }: QuickTurn,
  account: string
): Promise<void> =>
  setQuickTitleFallbackIfUnchanged(
    { conversationId, expected: titleUpdatedAt, title: quickTitleFrom(user.text), account },
    user.createdAt
  ).catch(() => undefined)

/** Whether nobody has named the conversation yet, neither a user nor a model. */
const wantsTitle = ({ meta, turns }: QuickConversationDetail): boolean => {
  const { createdAt, title, titleUpdatedAt } = meta
  if (title === QUICK_PLACEHOLDER_TITLE && titleUpdatedAt === createdAt) return true
  const first = turns[0]?.turn
  return (
    first !== undefined &&
    title === quickTitleFrom(first.user.text) &&
    Date.parse(titleUpdatedAt) <= Date.parse(first.answer.completedAt)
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
 * Has the model think of a title, which may take its time. A conversation that the user has named needs no other, which
 * would have to be paid for.
 */
export const nameConversation = async (
  turn: QuickTurn,
  model: QuickChatModel,
  account: string
): Promise<void> => {
  const conversation = await getQuickConversation(turn.conversationId).catch(() => null)
  if (conversation === null || !wantsTitle(conversation)) return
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
    expected: conversation.meta.titleUpdatedAt,
    title: cleanedTitle(answer, question),
    account
  }).catch(() => undefined)
}

import type {
  QuickConversationMeta,
  QuickTurn,
  QuickTurnAttachment
} from "@quarnix/contracts/ai/quickConversation"
import { getAccountUserId } from "../../account/accountSession"
import { getDeviceId } from "../../account/device/deviceId"
import { withoutBlankEnds } from "../../outbox/delivery/attachmentOnlyText"
import { uuidv4 } from "../../persistence/identifiers"
import { device } from "../../platform/device/device"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { buildQuickChatSystemPrompt } from "../prompt/quickChatSystemPrompt"
import type { QuickChatModel } from "../service/listModels"
import { getQuickConversation, type QuickConversationDetail } from "../store/quickConversations"
import { setQuickTurnRunning } from "../store/runningConversations"
import { buildQuickContextMessages } from "./contextMessages"
import { nameByQuestion, nameConversation } from "./conversationNaming"
import { keepStored, nowAfter } from "./storedTurn"
import { requestQuickSyncIfStarted } from "./syncRequester"
import { publishQuickTurn } from "./turnUpdates"
import { writeAnswer } from "./writeAnswer"

export interface QuickTurnRequest {
  readonly conversationId: string
  /** The new conversation, if this is its first question. */
  readonly begun?: QuickConversationMeta
  /** The id for the turn, if the caller has to find it later. */
  readonly turnId?: string
  readonly userText: string
  readonly attachments?: ReadonlyArray<QuickTurnAttachment>
  readonly model: QuickChatModel
}

const MOVED = "这条对话已加入案件，请到案件里继续。"

/** For each conversation with a running answer, the controller that stops it. */
const running = new Map<string, AbortController>()

/** Stops the answer that is being written. What was written so far is kept. */
export const stopQuickTurn = (conversationId: string): void => running.get(conversationId)?.abort()

const readConversation = async (id: string) => {
  const conversation = await getQuickConversation(id)
  if (conversation === null) throw new Error("对话不存在")
  if (conversation.transferredTo !== undefined) throw new Error(MOVED)
  return conversation
}

/** Why a turn was not taken. */
const notTaken = async (conversationId: string, otherwise: string): Promise<Error> => {
  const conversation = await getQuickConversation(conversationId).catch(() => null)
  return new Error(conversation?.transferredTo === undefined ? otherwise : MOVED)
}

const askedNow = async (
  { attachments = [], conversationId, model, turnId = uuidv4(), userText }: QuickTurnRequest,
  { turns }: QuickConversationDetail
) => {
  const now = nowAfter(turns.at(-1)?.turn.answer.completedAt)
  const turn: QuickTurn = {
    id: turnId,
    conversationId,
    ranOn: "phone",
    deviceId: await getDeviceId(),
    deviceLabel: device().modelName?.trim() || "手机",
    user: { text: withoutBlankEnds(userText), createdAt: now, attachments },
    answer: {
      text: "",
      status: "stopped",
      completedAt: now,
      model: { id: model.id, label: model.label }
    },
    steps: []
  }
  return turn
}

const run = async (request: QuickTurnRequest, stopping: AbortController): Promise<QuickTurn> => {
  const { begun, conversationId, model } = request
  const { signal } = stopping
  const account = getAccountUserId() ?? ""
  const conversation = begun ? { meta: begun, turns: [] } : await readConversation(conversationId)
  const asked = await askedNow(request, conversation)
  if (signal.aborted) throw new Error("对话已停止")

  const stored = keepStored(asked, account, () => stopping.abort())
  const publish = () => publishQuickTurn(stored.now())
  try {
    if (!(await stored.save(begun))) throw await notTaken(conversationId, "对话已删除，无法继续生成。")
    if (conversation.turns.length === 0) void nameByQuestion(conversation.meta, asked, account)
    publish()
    const failure = await writeAnswer({
      turnId: asked.id,
      model,
      messages: buildQuickContextMessages(
        conversation.turns,
        asked.user,
        model,
        buildQuickChatSystemPrompt(new Date(), model.supportsTools)
      ),
      signal,
      onDraft: ({ steps, text }) => {
        stored.grow({ steps, answer: { ...stored.now().turn.answer, text } })
        publish()
      },
      onPause: stored.saveQuietly
    }).then(
      () => null,
      (error: unknown) => ({ error })
    )
    const finishing =
      failure === null
        ? stored.finish("completed")
        : signal.aborted
          ? stored.finish("stopped")
          : stored.finish("failed", userFacingErrorText(failure.error, "这一轮没能完成。"))
    const isTaken = await finishing.finally(publish)
    if (!isTaken) throw await notTaken(conversationId, "对话已删除，本轮结果未写入。")

    const { status, turn } = stored.now()
    if (status === "completed") void nameConversation(turn, model, account).then(requestQuickSyncIfStarted)
    return turn
  } finally {
    stored.release()
  }
}

/**
 * Asks a question and stores the answer. Resolves with the turn once the answer has ended, even if it failed. Rejects with a
 * sentence for the user if the conversation does not accept the question.
 */
export const runQuickTurn = async (request: QuickTurnRequest): Promise<QuickTurn> => {
  const { attachments = [], conversationId, userText } = request
  if (userText.trim() === "" && attachments.length === 0) throw new Error("请输入问题")
  if (running.has(conversationId)) throw new Error("当前对话已有一轮正在运行")
  const stopping = new AbortController()
  running.set(conversationId, stopping)
  setQuickTurnRunning(conversationId, true)
  try {
    return await run(request, stopping)
  } finally {
    running.delete(conversationId)
    setQuickTurnRunning(conversationId, false)
    requestQuickSyncIfStarted()
  }
}

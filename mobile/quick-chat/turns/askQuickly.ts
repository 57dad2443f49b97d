import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import * as Atom from "effect/reactivity/Atom"
import { onceAtATime } from "../../connection/underWay"
import { resolveAttachmentOnlyText } from "../../outbox/delivery/attachmentOnlyText"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { quickAttachmentsToTurnAttachments } from "../attachments/quickAttachment"
import type { QuickQuestion } from "../composer/QuickComposer"
import type { QuickChatModel } from "../service/listModels"
import { newQuickConversation } from "../store/quickConversations"
import { runQuickTurn, type QuickTurnRequest } from "./runQuickTurn"
import { subscribeQuickTurnUpdates } from "./turnUpdates"

/** Why the last question of a conversation was not taken. */
export const quickRefusalAtom = Atom.family((conversationId: string) =>
  Atom.make<string | null>(null).pipe(Atom.withLabel(`quick-chat:refusal:${conversationId}`))
)

/** Resolves as soon as the question is stored and being answered. False where the conversation does not take it. */
export const startQuickTurn = async (request: QuickTurnRequest): Promise<boolean> => {
  const { conversationId } = request
  const refusal = quickRefusalAtom(conversationId)
  appAtomRegistry.set(refusal, null)
  const begun = Promise.withResolvers<boolean>()
  const end = subscribeQuickTurnUpdates(conversationId, () => begun.resolve(true))
  void runQuickTurn(request).then(
    () => begun.resolve(true),
    (error: unknown) => {
      appAtomRegistry.set(refusal, userFacingErrorText(error, "无法发送，请稍后重试。"))
      begun.resolve(false)
    }
  )
  return begun.promise.finally(end)
}

/**
 * Begins a conversation with a question, and resolves to the conversation's id. If the question is not accepted, there is no
 * conversation.
 */
export const beginQuickly = async (question: QuickQuestion): Promise<string> => {
  const begun = await newQuickConversation()
  const { id } = begun
  const refusal = quickRefusalAtom(id)
  // No screen shows the refusal yet, and an atom that nobody uses loses its value.
  const release = appAtomRegistry.mount(refusal)
  try {
    if (await askQuickly(id, question, begun)) return id
    throw new Error(appAtomRegistry.get(refusal) ?? "")
  } finally {
    release()
  }
}

/** Asks what was written in a composer. */
export const askQuickly = (
  conversationId: string,
  { attachments, model, text, turnId }: QuickQuestion,
  begun?: QuickConversationMeta
): Promise<boolean> =>
  startQuickTurn({
    conversationId,
    turnId,
    ...(begun && { begun }),
    userText: resolveAttachmentOnlyText(text, attachments.length),
    attachments: quickAttachmentsToTurnAttachments(attachments),
    model
  })

/** Asks a question again whose answer failed. A second press does nothing: its refusal would stand under the new answer. */
export const askAgain = async ({ conversationId, user }: QuickTurn, model: QuickChatModel): Promise<void> => {
  const { attachments, text: userText } = user
  await onceAtATime(`quick-chat:again:${conversationId}`, () =>
    startQuickTurn({ conversationId, userText, attachments, model })
  )
}

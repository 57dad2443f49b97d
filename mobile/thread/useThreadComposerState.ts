import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { MessageId } from "@quarnix/contracts/identifiers"
import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { useEffect, useRef } from "react"
import { threadEnvironment } from "../connection/environmentThreads"
import { useAtomCommand } from "../connection/useAtomCommand"
import { randomUuid } from "../platform/device/random"
import {
  afterArrived,
  afterNotSent,
  afterTaken,
  EMPTY_MESSAGE_DRAFT,
  type SentMessage,
  whileSending,
  withText
} from "./messageDraft"
import { changeThreadMessageDraft, threadMessageDraftAtom } from "./threadMessageDrafts"

/** What the user types in a thread, and the way to send it. */
export const useThreadComposerState = (
  thread: Pick<
    ScopedThreadShell,
    "environmentId" | "id" | "interactionMode" | "modelSelection" | "runtimeMode"
  >,
  messages: ReadonlyArray<OrchestrationMessage>
) => {
  const { environmentId, id: threadId, interactionMode, modelSelection, runtimeMode } = thread
  const ref = { environmentId, threadId }
  const draft = useAtomValue(threadMessageDraftAtom(ref))
  const startTurn = useAtomCommand(threadEnvironment.startTurn, "thread message")

  // Also when the answer to it was lost with the connection.
  const { sent } = draft
  const hasArrived = sent !== null && messages.some(({ id }) => id === sent.messageId)
  useEffect(() => {
    if (hasArrived) {
      changeThreadMessageDraft({ environmentId, threadId }, (current) => afterArrived(current, sent))
    }
  }, [environmentId, threadId, hasArrived, sent])

  const send = ({ commandId, createdAt, messageId, text }: SentMessage) =>
    startTurn({
      environmentId,
      input: {
        threadId,
        commandId,
        createdAt,
        message: { messageId, role: "user", text, attachments: [] },
        modelSelection,
        runtimeMode,
        interactionMode
      }
    })

  const onSendMessage = async (): Promise<MessageId | null> => {
    const before = appAtomRegistry.get(threadMessageDraftAtom(ref))
    const sending = whileSending(before, { uuid: randomUuid, now: Date.now() })
    const message = sending.sent
    if (sending === before || message === null) return null
    changeThreadMessageDraft(ref, () => sending)
    const result = await send(message)
    if (!AsyncResult.isFailure(result)) {
      changeThreadMessageDraft(ref, (current) => afterTaken(current, message))
      return message.messageId
    }
    const error = squashAtomCommandFailure(result)
    changeThreadMessageDraft(ref, (current) => afterNotSent(current, message, error))
    return null
  }

  /** The same answer sent again is the same message: the first may have arrived. */
  const unansweredText = useRef<SentMessage | null>(null)
  const onSendText = async (text: string): Promise<MessageId | null> => {
    const last = unansweredText.current
    const message =
      last?.text === text
        ? last
        : whileSending({ ...EMPTY_MESSAGE_DRAFT, text }, { uuid: randomUuid, now: Date.now() }).sent
    if (message === null) return null
    unansweredText.current = message
    if (AsyncResult.isFailure(await send(message))) return null
    unansweredText.current = null
    return message.messageId
  }

  return {
    draftMessage: draft.text,
    /** The last message, while only this phone shows it. */
    sentMessage: sent === null || sent.state === "unanswered" || hasArrived ? null : sent,
    sendRejection: draft.rejection,
    onChangeDraftMessage: (text: string) =>
      changeThreadMessageDraft(ref, (current) => withText(current, text)),
    onDismissSendRejection: () =>
      changeThreadMessageDraft(ref, (current) => ({ ...current, rejection: null })),
    onSendMessage,
    /** For what is answered on a card and not typed. */
    onSendText
  }
}

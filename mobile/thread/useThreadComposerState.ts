import { useAtomValue } from "@effect/atom-react/Hooks"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { MessageId } from "@quarnix/contracts/identifiers"
import type { OrchestrationMessage } from "@quarnix/contracts/orchestration/threadContents"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { useEffect } from "react"
import { threadEnvironment } from "../connection/environmentThreads"
import { useAtomCommand } from "../connection/useAtomCommand"
import { randomUuid } from "../platform/random"
import {
  afterNotSent,
  afterSent,
  EMPTY_MESSAGE_DRAFT,
  nextAttempt,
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

  // The answer to a message can be lost with the connection, although the message arrived.
  const { unanswered } = draft
  const hasArrived = unanswered !== null && messages.some(({ id }) => id === unanswered.messageId)
  useEffect(() => {
    if (hasArrived) {
      changeThreadMessageDraft({ environmentId, threadId }, (current) => afterSent(current, unanswered))
    }
  }, [environmentId, threadId, hasArrived, unanswered])

  const onSendMessage = async (): Promise<MessageId | null> => {
    const attempt = nextAttempt(appAtomRegistry.get(threadMessageDraftAtom(ref)), {
      uuid: randomUuid,
      now: Date.now()
    })
    if (attempt === null) return null
    changeThreadMessageDraft(ref, (current) => whileSending(current, attempt))
    const { commandId, createdAt, messageId, text } = attempt
    const result = await startTurn({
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
    if (!AsyncResult.isFailure(result)) {
      changeThreadMessageDraft(ref, (current) => afterSent(current, attempt))
      return messageId
    }
    const error = squashAtomCommandFailure(result)
    changeThreadMessageDraft(ref, (current) => afterNotSent(current, attempt, error))
    return null
  }

  return {
    draftMessage: draft.text,
    isSending: draft.isSending,
    sendRejection: draft.rejection,
    onChangeDraftMessage: (text: string) =>
      changeThreadMessageDraft(ref, (current) => withText(current, text)),
    onDismissSendRejection: () =>
      changeThreadMessageDraft(ref, (current) => ({ ...current, rejection: EMPTY_MESSAGE_DRAFT.rejection })),
    onSendMessage
  }
}

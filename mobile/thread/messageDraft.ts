import { CommandId, MessageId } from "@quarnix/contracts/identifiers"
import { OrchestrationDispatchCommandError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { userFacingErrorText } from "../outbox/errorTexts"

/** By which a computer knows that it has been sent a message before. */
export interface MessageAttempt {
  readonly text: string
  readonly commandId: CommandId
  readonly messageId: MessageId
  readonly createdAt: string
}

/** What the user has typed in a thread, and what became of the last try to send it. */
export interface MessageDraft {
  readonly text: string
  /** It is on its way, or may have reached the computer although no answer came. */
  readonly unanswered: MessageAttempt | null
  readonly isSending: boolean
  /** Why it did not go out. */
  readonly rejection: string | null
}

export const EMPTY_MESSAGE_DRAFT: MessageDraft = {
  text: "",
  unanswered: null,
  isSending: false,
  rejection: null
}

export const withText = (draft: MessageDraft, text: string): MessageDraft =>
  text === draft.text ? draft : { ...draft, text, rejection: null }

/**
 * The same words sent again after a lost connection are the same message: the computer takes it once. Null while there
 * is nothing to send, or a message is on its way.
 */
export const nextAttempt = (
  { isSending, text, unanswered }: MessageDraft,
  fresh: { readonly uuid: () => string; readonly now: number }
): MessageAttempt | null => {
  const message = text.trim()
  if (message === "" || isSending) return null
  if (unanswered?.text === message) return unanswered
  return {
    text: message,
    commandId: CommandId.make(fresh.uuid()),
    messageId: MessageId.make(fresh.uuid()),
    createdAt: new Date(fresh.now).toISOString()
  }
}

export const whileSending = (draft: MessageDraft, attempt: MessageAttempt): MessageDraft => ({
  ...draft,
  unanswered: attempt,
  isSending: true,
  rejection: null
})

/** Takes out what was sent, and leaves what was typed meanwhile. */
export const afterSent = (draft: MessageDraft, attempt: MessageAttempt): MessageDraft => {
  // The message itself can be here before the answer to it, which then says nothing new.
  if (draft.unanswered !== attempt) return draft
  const typed = draft.text.trimStart()
  return {
    ...EMPTY_MESSAGE_DRAFT,
    text: typed.startsWith(attempt.text) ? typed.slice(attempt.text.length).trimStart() : typed
  }
}

/** A computer that refused the message will see the next try as a new one. */
export const afterNotSent = (draft: MessageDraft, attempt: MessageAttempt, error: unknown): MessageDraft => {
  if (draft.unanswered !== attempt) return draft
  const isRefused = error instanceof OrchestrationDispatchCommandError
  return {
    ...draft,
    unanswered: isRefused ? null : attempt,
    isSending: false,
    rejection: userFacingErrorText(
      error,
      isRefused ? "电脑没有收下这条消息，请再试一次。" : "和电脑的连接断了，连上后请再发一次。"
    )
  }
}

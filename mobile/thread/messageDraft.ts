import { CommandId, MessageId } from "@quarnix/contracts/identifiers"
import { OrchestrationDispatchCommandError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { userFacingErrorText } from "../theme/errorTexts"

export interface SentMessage {
  readonly text: string
  /** By both ids a computer knows that it has been sent the message before. */
  readonly commandId: CommandId
  readonly messageId: MessageId
  readonly createdAt: string
  /**
   * - sending: on its way
   * - taken: the computer has it, and will soon show it in the thread
   * - unanswered: it may have reached the computer, although no answer came
   */
  readonly state: "sending" | "taken" | "unanswered"
}

/** What the user has typed in a thread, and what became of the last message. */
export interface MessageDraft {
  readonly text: string
  /** The last message, until the thread holds it. */
  readonly sent: SentMessage | null
  /** Why it did not go out. */
  readonly rejection: string | null
}

export const EMPTY_MESSAGE_DRAFT: MessageDraft = { text: "", sent: null, rejection: null }

export const withText = (draft: MessageDraft, text: string): MessageDraft =>
  text === draft.text ? draft : { ...draft, text, rejection: null }

/**
 * Takes the text out of the field and makes it a message. The same words sent again after a lost connection are the same
 * message: the computer takes it once. The draft itself when there is nothing to send, or a message is on its way.
 */
export const whileSending = (
  draft: MessageDraft,
  fresh: { readonly uuid: () => string; readonly now: number }
): MessageDraft => {
  const { sent } = draft
  const text = draft.text.trim()
  if (text === "" || sent?.state === "sending") return draft
  const message =
    sent?.state === "unanswered" && sent.text === text
      ? sent
      : {
          text,
          commandId: CommandId.make(fresh.uuid()),
          messageId: MessageId.make(fresh.uuid()),
          createdAt: new Date(fresh.now).toISOString()
        }
  return { text: "", sent: { ...message, state: "sending" }, rejection: null }
}

export const afterTaken = (draft: MessageDraft, message: SentMessage): MessageDraft =>
  draft.sent === message ? { ...draft, sent: { ...message, state: "taken" } } : draft

/** Puts the text back into the field, before what was typed since. */
export const afterNotSent = (draft: MessageDraft, message: SentMessage, error: unknown): MessageDraft => {
  // Already seen in the thread.
  if (draft.sent !== message) return draft
  const isRefused = error instanceof OrchestrationDispatchCommandError
  return {
    text: draft.text.trim() === "" ? message.text : `${message.text}\n${draft.text}`,
    // A computer that refused the message will see the next try as a new one.
    sent: isRefused ? null : { ...message, state: "unanswered" },
    rejection: userFacingErrorText(
      error,
      isRefused ? "电脑没有收下这条消息，请再试一次。" : "和电脑的连接断了，连上后请再发一次。"
    )
  }
}

/** The thread holds the message. One that had been put back into the field leaves it. */
export const afterArrived = (draft: MessageDraft, message: SentMessage): MessageDraft => {
  if (draft.sent !== message) return draft
  if (message.state !== "unanswered") return { ...draft, sent: null }
  const text = draft.text.trimStart()
  return {
    ...EMPTY_MESSAGE_DRAFT,
    text: text.startsWith(message.text) ? text.slice(message.text.length).trimStart() : text
  }
}

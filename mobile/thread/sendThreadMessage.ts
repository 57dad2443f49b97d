import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { squashAtomCommandFailure } from "@quarnix/client-runtime/state/commandResult"
import { runAtomCommand } from "@quarnix/client-runtime/state/commands"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { MessageId } from "@quarnix/contracts/identifiers"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { threadEnvironment } from "../connection/environmentThreads"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { randomUuid } from "../platform/device/random"
import {
  afterNotSent,
  afterTaken,
  EMPTY_MESSAGE_DRAFT,
  type MessageDraft,
  type SentMessage,
  whileSending
} from "./messageDraft"
import { changeThreadMessageDraft, threadMessageDraftAtom } from "./threadMessageDrafts"

const shellOf = (thread: ScopedThreadRef) =>
  appAtomRegistry.get(environmentThreadShells.threadShellAtom(thread))

const begin = (draft: MessageDraft) => whileSending(draft, { uuid: randomUuid, now: Date.now() })

const send = (
  { environmentId, id: threadId, interactionMode, modelSelection, runtimeMode }: ScopedThreadShell,
  { commandId, createdAt, messageId, text }: SentMessage
) =>
  runAtomCommand(
    appAtomRegistry,
    threadEnvironment.startTurn,
    {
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
    },
    { label: "thread message" }
  )

/** Sends what is in the field. Null when nothing went out. */
export const sendThreadMessage = async (thread: ScopedThreadRef): Promise<MessageId | null> => {
  const shell = shellOf(thread)
  const before = appAtomRegistry.get(threadMessageDraftAtom(thread))
  const sending = begin(before)
  const message = sending.sent
  if (shell === null || sending === before || message === null) return null
  changeThreadMessageDraft(thread, () => sending)
  const result = await send(shell, message)
  if (!AsyncResult.isFailure(result)) {
    changeThreadMessageDraft(thread, (draft) => afterTaken(draft, message))
    return message.messageId
  }
  const error = squashAtomCommandFailure(result)
  changeThreadMessageDraft(thread, (draft) => afterNotSent(draft, message, error))
  return null
}

/** By thread: a text that may have arrived, although no answer came. */
const unansweredTexts = new Map<string, SentMessage>()

/** Sends what was answered on a card and not typed. The same text sent again is the same message. Null when nothing went out. */
export const sendThreadText = async (thread: ScopedThreadRef, text: string): Promise<MessageId | null> => {
  const key = threadKey(thread)
  const shell = shellOf(thread)
  const last = unansweredTexts.get(key)
  const message = last?.text === text.trim() ? last : begin({ ...EMPTY_MESSAGE_DRAFT, text }).sent
  if (shell === null || message === null) return null
  unansweredTexts.set(key, message)
  if (AsyncResult.isFailure(await send(shell, message))) return null
  unansweredTexts.delete(key)
  return message.messageId
}

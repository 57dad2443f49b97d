import { CommandId, type EnvironmentId } from "@quarnix/contracts/identifiers"
import {
  DEFAULT_PROVIDER_INTERACTION_MODE,
  DEFAULT_RUNTIME_MODE
} from "@quarnix/contracts/orchestration/turnInputs"
import type { ServerConfig } from "@quarnix/contracts/server/serverConfig"
import { isModelSelectionUnavailable } from "../../models/modelSelection"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { type SentTo, withSentTo } from "../attachments/draftAttachment"
import { AttachmentsNotReadyError, type prepareTurnAttachments } from "../attachments/prepareTurnAttachments"
import {
  modelSelectionsEqual,
  refusedFilesReason,
  resolveQueuedThreadSettings,
  shouldRetryThreadOutboxDelivery,
  type ThreadSettings
} from "../queue/deliveryRules"
import type { ThreadOutboxManager } from "../queue/outboxManager"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import type { ThreadCommands } from "./threadCommands"
import { deriveThreadTitleFromPrompt } from "./threadTitle"

/** A conversation as far as it matters to a message that is to go there. */
export interface DestinationThread extends ThreadSettings {
  readonly updatedAt: string
  readonly archivedAt: string | null
}

export interface SendingPorts {
  readonly outbox: Pick<ThreadOutboxManager, "confirmQueued" | "revisionOf" | "update">
  readonly isBeingEdited: (message: QueuedThreadMessage) => boolean
  /** The computer's configuration. Null until the computer has sent it. */
  readonly configOf: (environmentId: EnvironmentId) => ServerConfig | null
  readonly commands: ThreadCommands
  readonly prepareTurnAttachments: typeof prepareTurnAttachments
}

export type Sent =
  /** The computer has accepted the message. `message` is the current record in the queue, with its uploads. */
  | { readonly kind: "taken"; readonly message: QueuedThreadMessage; readonly revision: number }
  /**
   * The message has to be tried again. `error` may also be the computer's refusal of a setting that is changed before the message
   * is sent.
   */
  | { readonly kind: "later"; readonly error: unknown }
  /** The user has changed the message or is editing it. Nothing was sent. */
  | { readonly kind: "changed" }
  | { readonly kind: "refused"; readonly message: QueuedThreadMessage; readonly reason: string }

const MODEL_UNAVAILABLE = "这个模型暂时不可用。请换一个模型，或在电脑上检查模型设置。"

const settingsCommandId = ({ commandId }: QueuedThreadMessage, suffix: string) =>
  CommandId.make(`${commandId}:${suffix}`)

/** Gives the thread the settings of the message. A repeated command has the same id, so it takes effect once. */
const prepareThread = async (
  { setInteractionMode, setRuntimeMode, unarchive, updateMetadata }: ThreadCommands,
  message: QueuedThreadMessage,
  thread: DestinationThread,
  { interactionMode, modelSelection, runtimeMode }: ThreadSettings
): Promise<void> => {
  const { createdAt, environmentId, threadId } = message
  // The answer would not be visible in an archived conversation.
  if (thread.archivedAt !== null) {
    await unarchive(environmentId, { commandId: settingsCommandId(message, "unarchive"), threadId })
  }
  if (!modelSelectionsEqual(modelSelection, thread.modelSelection)) {
    const commandId = settingsCommandId(message, "model-selection")
    await updateMetadata(environmentId, { commandId, threadId, modelSelection })
  }
  if (runtimeMode !== thread.runtimeMode) {
    const commandId = settingsCommandId(message, "runtime-mode")
    await setRuntimeMode(environmentId, { commandId, threadId, runtimeMode, createdAt })
  }
  if (interactionMode !== thread.interactionMode) {
    const commandId = settingsCommandId(message, "interaction-mode")
    await setInteractionMode(environmentId, { commandId, threadId, interactionMode, createdAt })
  }
}

/** What makes the computer open a thread for the message. */
const creationOf = ({ createdAt, creation, text }: QueuedThreadMessage, settings: ThreadSettings) => {
  if (creation === undefined) return {}
  const title = deriveThreadTitleFromPrompt(text)
  return {
    titleSeed: title,
    bootstrap: {
      createThread: {
        ...settings,
        projectId: creation.projectId,
        title,
        branch: null,
        worktreePath: null,
        createdAt
      }
    }
  }
}

/** What to remember of a message that goes out now, until an answer comes. */
const sentNow = ({ attachments, text, threadId }: QueuedThreadMessage, thread: DestinationThread | null) => {
  const after = thread && { after: thread.updatedAt }
  const sentTo: SentTo = { threadId, ...after }
  return {
    mayHaveArrived: true,
    sentAs: { text, attachmentIds: attachments.map(({ id }) => id), ...after },
    attachments: attachments.map((attachment) => withSentTo(attachment, sentTo))
  }
}

/**
 * Brings one message to its computer. `thread` is null for a new task. After every step it is checked that the message
 * has not changed meanwhile.
 */
export const sendQueuedMessage = async (
  queued: QueuedThreadMessage,
  thread: DestinationThread | null,
  { commands, configOf, isBeingEdited, outbox, prepareTurnAttachments: prepare }: SendingPorts
): Promise<Sent> => {
  const { environmentId, messageId } = queued
  const settingsNow = (): ThreadSettings | null => {
    const config = configOf(environmentId)
    const own = thread ?? {
      modelSelection: queued.modelSelection,
      runtimeMode: DEFAULT_RUNTIME_MODE,
      interactionMode: DEFAULT_PROVIDER_INTERACTION_MODE
    }
    if (config === null || own.modelSelection === undefined) return null
    return resolveQueuedThreadSettings(queued, own as ThreadSettings, config.providers)
  }

  const isModelGone = ({ modelSelection }: ThreadSettings) =>
    isModelSelectionUnavailable(configOf(environmentId), modelSelection)

  const config = configOf(environmentId)
  const settings = settingsNow()
  if (config === null || settings === null) return { kind: "later", error: "no server configuration" }
  const { capabilities } = config.environment
  const unfit = refusedFilesReason(
    queued.attachments.filter((attachment) => attachment.type === "file"),
    capabilities.veskoraAttachmentTransfer?.maxUploadBytes ?? capabilities.fileAttachments?.maxUploadBytes
  )
  if (unfit !== null) return { kind: "refused", message: queued, reason: unfit }
  if (isModelGone(settings)) return { kind: "refused", message: queued, reason: MODEL_UNAVAILABLE }
  if (thread !== null) {
    try {
      await prepareThread(commands, queued, thread, settings)
    } catch (error) {
      return { kind: "later", error }
    }
  }

  let message = queued
  let revision = outbox.revisionOf(messageId)
  const isCurrent = async () =>
    !isBeingEdited(message) &&
    (await outbox.confirmQueued(message)) &&
    outbox.revisionOf(messageId) === revision
  /** Adds to the queued record. False when the message has changed meanwhile. It is sent even if the disk is full. */
  const note = async (known: Partial<QueuedThreadMessage>): Promise<boolean> => {
    const next = { ...message, ...known }
    if (isBeingEdited(message)) return false
    if (!(await outbox.update(next, revision, { evenUnsaved: true }))) return false
    message = next
    revision += 1
    return !isBeingEdited(message) && outbox.revisionOf(messageId) === revision
  }
  if (!(await isCurrent())) return { kind: "changed" }
  let whatFailed = "附件无法上传。"
  try {
    const attachments = await prepare({
      environmentId,
      attachments: message.attachments,
      capabilities,
      keepUploads: (uploaded) => note({ attachments: uploaded })
    })
    const present = settingsNow()
    if (attachments === null || present === null) return { kind: "changed" }
    // An upload takes minutes, in which the model may have gone.
    if (isModelGone(present)) return { kind: "refused", message, reason: MODEL_UNAVAILABLE }
    // Noted before it is sent: if the answer is lost, the thread is asked for the message before it is sent again.
    if (!(await note(sentNow(message, thread)))) return { kind: "changed" }
    whatFailed = "消息无法发送。"
    await commands.startTurn(environmentId, {
      threadId: message.threadId,
      commandId: message.commandId,
      createdAt: message.createdAt,
      message: { messageId, role: "user", text: message.text, attachments },
      ...present,
      ...creationOf(message, present)
    })
    return { kind: "taken", message, revision }
  } catch (error) {
    return error instanceof AttachmentsNotReadyError || shouldRetryThreadOutboxDelivery(error)
      ? { kind: "later", error }
      : { kind: "refused", message, reason: userFacingErrorText(error, whatFailed) }
  }
}

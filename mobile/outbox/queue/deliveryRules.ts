import type {
  ModelSelection,
  ProviderInteractionMode,
  RuntimeMode
} from "@quarnix/contracts/orchestration/turnInputs"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import { doublingDelay } from "@quarnix/shared/doublingDelay"
import * as Predicate from "effect/Predicate"
import { resolveProviderInteractionMode } from "../../models/providerOptions"
import { attachmentTooLargeMessage, clampFileAttachmentUploadBytes } from "../attachments/attachmentLimits"
import type { DraftComposerFileAttachment } from "../attachments/draftAttachment"
import { isTransportConnectionErrorMessage } from "../delivery/errorClassification"
import type { QueuedThreadMessage } from "./queuedThreadMessage"

// What happens to a queued message next. Checked again before each step of its delivery.

export const modelSelectionsEqual = (a: ModelSelection, b: ModelSelection): boolean =>
  a.instanceId === b.instanceId &&
  a.model === b.model &&
  JSON.stringify(a.options ?? null) === JSON.stringify(b.options ?? null)

export interface ThreadSettings {
  readonly modelSelection: ModelSelection
  readonly runtimeMode: RuntimeMode
  readonly interactionMode: ProviderInteractionMode
}

/** The message's own settings, and the thread's where it has none. */
export const resolveQueuedThreadSettings = (
  message: QueuedThreadMessage,
  thread: ThreadSettings,
  providers: ReadonlyArray<Pick<ServerProvider, "instanceId" | "showInteractionModeToggle">>
): ThreadSettings => {
  const modelSelection = message.modelSelection ?? thread.modelSelection
  const provider = providers.find(({ instanceId }) => instanceId === modelSelection.instanceId)
  return {
    modelSelection,
    runtimeMode: message.runtimeMode ?? thread.runtimeMode,
    interactionMode: resolveProviderInteractionMode(
      provider,
      message.interactionMode ?? thread.interactionMode
    )
  }
}

export const threadOutboxRetryDelayMs = doublingDelay(1000, 16_000)

/** What is known of a message and of its computer, all of one moment. */
export interface DeliverySituation {
  readonly isCreation: boolean
  /** True if the message was sent before, but no answer came. */
  readonly mayHaveArrived: boolean
  readonly isConnected: boolean
  /** True if the list of conversations is up to date. Only then can it tell that something was deleted. */
  readonly isListLive: boolean
  /** True if the computer could not send the list, or this phone could not read it. */
  readonly hasListFailed: boolean
  readonly isThreadListed: boolean
  readonly isCaseListed: boolean
  /** True if the case is not listed, but nothing says that it was deleted: the computer may have just started. */
  readonly isCaseAwaited: boolean
}

/**
 * - wait: until something changes
 * - delay: the case may be listed in a moment; if it is not, the computer has to say whether it is there
 * - send
 * - ask: the conversation itself has to say whether it is there, and has the message
 * - settle: the computer has it, and it only leaves the queue
 * - return: it can be delivered no more
 */
type DeliveryAction = "wait" | "delay" | "send" | "ask" | "settle" | "return"

export const resolveThreadOutboxDeliveryAction = ({
  hasListFailed,
  isCaseAwaited,
  isCaseListed,
  isConnected,
  isCreation,
  isListLive,
  isThreadListed,
  mayHaveArrived
}: DeliverySituation): DeliveryAction => {
  // The conversation exists because the computer has this message, which began it.
  if (isCreation && isThreadListed) return "settle"
  if (!isConnected) return "wait"
  // An old list may show permissions that the agent has lost since, and the message would grant them again.
  if (!isListLive) return isThreadListed && hasListFailed ? "ask" : "wait"
  if (isThreadListed) return mayHaveArrived ? "ask" : "send"
  // An archived conversation is in no list, and is there all the same.
  if (!isCreation) return "ask"
  if (isCaseListed) return "send"
  return isCaseAwaited ? "delay" : "return"
}

/** Why a computer cannot take the message's files, or null. */
export const refusedFilesReason = (
  files: ReadonlyArray<DraftComposerFileAttachment>,
  maxFileUploadBytes: number | undefined
): string | null => {
  if (files.length === 0) return null
  if (maxFileUploadBytes === undefined) return "此服务端不支持文件附件。"
  const limit = clampFileAttachmentUploadBytes(maxFileUploadBytes)
  const tooLarge = files.filter(({ sizeBytes }) => sizeBytes > limit)
  return tooLarge.map(({ name }) => attachmentTooLargeMessage(name, limit)).join("\n") || null
}

export const isQueuedThreadCreationSendable = ({
  creation,
  modelSelection,
  text
}: QueuedThreadMessage): boolean =>
  creation !== undefined && modelSelection !== undefined && text.trim() !== ""

const REFUSALS = new Set(["OrchestrationDispatchCommandError", "EnvironmentAuthorizationError"])
const LOST_CONNECTIONS = new Set([
  "ConnectionTransientError",
  "RpcClientError",
  "EnvironmentRpcUnavailableError",
  "TimeoutError",
  "EnvironmentNotRegisteredError"
])

/** Whether the connection failed, and not the command itself. */
export const shouldRetryThreadOutboxDelivery = (error: unknown): boolean => {
  if (Predicate.hasProperty(error, "_tag") && typeof error._tag === "string") {
    if (REFUSALS.has(error._tag)) return false
    if (LOST_CONNECTIONS.has(error._tag)) return true
  }
  return isTransportConnectionErrorMessage(Predicate.hasProperty(error, "message") ? error.message : error)
}

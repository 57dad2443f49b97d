import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId, MessageId } from "@quarnix/contracts/identifiers"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import { isWaiting } from "@quarnix/shared/isWaiting"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import {
  type DeliverySituation,
  isQueuedThreadCreationSendable,
  resolveThreadOutboxDeliveryAction,
  shouldRetryThreadOutboxDelivery,
  threadOutboxRetryDelayMs
} from "../queue/deliveryRules"
import type { QueuedThreadMessage, QueuedThreadMessages } from "../queue/queuedThreadMessage"
import type { Delivered, Restored } from "./giveBack"
import type { Sent } from "./sendQueuedMessage"

/** What is known of a message's computer and thread at this moment. */
export interface MessageSituation extends Omit<DeliverySituation, "isCreation" | "threadExists"> {
  readonly thread: ScopedThreadShell | null
  /** The case of a new task is still on the computer. */
  readonly projectExists: boolean
}

export interface DrainPorts {
  readonly queued: () => QueuedThreadMessages
  readonly isBeingEdited: (message: QueuedThreadMessage) => boolean
  readonly situationOf: (message: QueuedThreadMessage) => MessageSituation
  readonly setDispatching: (ids: ReadonlySet<MessageId>) => void
  readonly send: (message: QueuedThreadMessage, thread: ScopedThreadShell | null) => Promise<Sent>
  /** The computer has it: it leaves the queue. False when it has changed since. */
  readonly complete: (message: QueuedThreadMessage, revision: number) => Promise<boolean>
  readonly giveBack: (message: QueuedThreadMessage, reason: string) => Promise<Restored>
  /** For a message whose thread is gone, or a task whose case is. */
  readonly giveBackAsTask: (message: QueuedThreadMessage) => Promise<Restored>
  /** What the thread has of it. Null when it never got there. */
  readonly delivered: (message: QueuedThreadMessage) => Promise<Delivered | null>
  /** The computer has it already: it only leaves the queue. False when it has changed since. */
  readonly settle: (message: QueuedThreadMessage, delivered: Delivered | null) => Promise<boolean>
  /** The attachments of the field that it would come back to. The same list as long as nothing happens to them. */
  readonly attachmentsInField: (message: QueuedThreadMessage) => unknown
  readonly warn: (line: string, error: unknown) => void
}

/** After so many refusals of a setting, the message is given back to the user. */
const MOST_REFUSED_SETTINGS = 3

interface Failed {
  readonly attempts: number
  readonly notBefore: number
}

/**
 * Delivers what is queued: one message at a time to each computer, and to each thread in the order in which it was sent.
 * `look` is called whenever something has changed that may let a message go.
 */
export const createThreadOutboxDrain = (ports: DrainPorts) => {
  const failures = new Map<MessageId, Failed>()
  const timers = new Map<MessageId, ReturnType<typeof setTimeout>>()
  /** By computer, what is on its way there. */
  const dispatching = new Map<EnvironmentId, MessageId>()
  /** What a computer has taken and the queue still holds. It is never sent again, even if it was edited since. */
  const taken = new Set<MessageId>()
  /** Messages that could not go back because their field was full, with the attachments that filled it. */
  const blocked = new Map<QueuedThreadMessage, unknown>()
  let isStopped = false

  const showDispatching = () => ports.setDispatching(new Set(dispatching.values()))

  const forgetFailures = (id: MessageId) => {
    clearTimeout(timers.get(id))
    timers.delete(id)
    failures.delete(id)
  }

  const tryLater = (id: MessageId) => {
    const attempts = (failures.get(id)?.attempts ?? 0) + 1
    const delay = threadOutboxRetryDelayMs(attempts)
    failures.set(id, { attempts, notBefore: Date.now() + delay })
    clearTimeout(timers.get(id))
    if (!isStopped) timers.set(id, setTimeout(look, delay))
  }

  const restored = async (message: QueuedThreadMessage, result: Promise<Restored>): Promise<boolean> => {
    if ((await result) === "blocked") blocked.set(message, ports.attachmentsInField(message))
    return true
  }

  /** True when nothing is left to try. */
  const deliver = async (
    message: QueuedThreadMessage,
    action: "send" | "remove",
    { projectExists, thread }: MessageSituation
  ): Promise<boolean> => {
    const { messageId } = message
    const isCreation = message.creation !== undefined
    if (thread !== null && (isCreation || message.mayHaveArrived === true || taken.has(messageId))) {
      const delivered = await ports.delivered(message)
      if (isCreation || delivered !== null) return ports.settle(message, delivered)
    }
    if (taken.has(messageId)) return false
    if (action === "remove" || (isCreation && !projectExists)) {
      return restored(message, ports.giveBackAsTask(message))
    }
    const sent = await ports.send(message, thread)
    switch (sent.kind) {
      case "taken":
        taken.add(messageId)
        return ports.complete(sent.message, sent.revision)
      case "changed":
        return true
      case "refused": {
        // The conversation may have been deleted meanwhile, and its field with it.
        const isGone = !isCreation && ports.situationOf(message).thread === null
        return restored(
          sent.message,
          isGone ? ports.giveBackAsTask(sent.message) : ports.giveBack(sent.message, sent.reason)
        )
      }
      case "later": {
        const attempts = (failures.get(messageId)?.attempts ?? 0) + 1
        const isRefused = sent.error instanceof Error && !shouldRetryThreadOutboxDelivery(sent.error)
        if (!isRefused || sent.error.name === "AttachmentsNotReadyError" || attempts < MOST_REFUSED_SETTINGS)
          return false
        return restored(message, ports.giveBack(message, userFacingErrorText(sent.error, "消息无法发送。")))
      }
    }
  }

  const dispatch = async (
    message: QueuedThreadMessage,
    action: "send" | "remove",
    situation: MessageSituation
  ) => {
    const { environmentId, messageId } = message
    dispatching.set(environmentId, messageId)
    showDispatching()
    try {
      if (await deliver(message, action, situation)) forgetFailures(messageId)
      else tryLater(messageId)
    } catch (error) {
      ports.warn("[thread-outbox] queued message delivery failed", safeErrorLogAttributes(error))
      tryLater(messageId)
    } finally {
      dispatching.delete(environmentId)
      showDispatching()
      look()
    }
  }

  /** What is to happen to the first message of a thread, if anything. */
  const nextStep = (message: QueuedThreadMessage) => {
    if (ports.isBeingEdited(message)) return null
    if (blocked.has(message) && blocked.get(message) === ports.attachmentsInField(message)) return null
    const failed = failures.get(message.messageId)
    if (failed && isWaiting(failed.notBefore, threadOutboxRetryDelayMs(failed.attempts), Date.now()))
      return null
    const situation = ports.situationOf(message)
    const action = resolveThreadOutboxDeliveryAction({
      ...situation,
      isCreation: message.creation !== undefined,
      threadExists: situation.thread !== null
    })
    if (action === "wait") return null
    const isUnfinished = message.creation !== undefined && !isQueuedThreadCreationSendable(message)
    return action === "send" && isUnfinished ? null : { action, situation }
  }

  function look(): void {
    if (isStopped) return
    for (const [message] of Object.values(ports.queued())) {
      if (message === undefined || dispatching.has(message.environmentId)) continue
      const step = nextStep(message)
      if (step !== null) void dispatch(message, step.action, step.situation)
    }
  }

  return {
    look,
    /** A field has changed: what had no room in one may fit now. */
    lookAtFields: () => {
      if (blocked.size > 0) look()
    },
    stop: () => {
      isStopped = true
      for (const timer of timers.values()) clearTimeout(timer)
    }
  }
}

import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId, MessageId } from "@quarnix/contracts/identifiers"
import { userFacingErrorText } from "../../theme/errorTexts"
import {
  type DeliverySituation,
  isQueuedThreadCreationSendable,
  resolveThreadOutboxDeliveryAction,
  shouldRetryThreadOutboxDelivery,
  threadOutboxRetryDelayMs
} from "../queue/deliveryRules"
import type { QueuedThreadMessage, QueuedThreadMessages } from "../queue/queuedThreadMessage"
import type { Restored } from "./giveBack"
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
  /** Its thread is gone, or the case that it was to begin in. */
  readonly giveBackAsTask: (message: QueuedThreadMessage) => Promise<Restored>
  /** The thread of a new task is there already. False when the task has changed since. */
  readonly handOver: (message: QueuedThreadMessage) => Promise<boolean>
  readonly warn: (line: string, error: unknown) => void
}

/** A computer that refuses a setting so often will not take it. */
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
  /** Those for which their field has no room. They are tried again when the field or the message changes. */
  const blocked = new Set<QueuedThreadMessage>()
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
    if ((await result) === "blocked") blocked.add(message)
    return true
  }

  /** True when nothing is left to try. */
  const deliver = async (
    message: QueuedThreadMessage,
    action: "send" | "remove",
    { projectExists, thread }: MessageSituation
  ): Promise<boolean> => {
    const isCreation = message.creation !== undefined
    if (action === "remove" && isCreation) return ports.handOver(message)
    if (action === "remove" || (isCreation && !projectExists)) {
      return restored(message, ports.giveBackAsTask(message))
    }
    const sent = await ports.send(message, thread)
    switch (sent.kind) {
      case "taken":
        return ports.complete(sent.message, sent.revision)
      case "changed":
        return true
      case "refused":
        return restored(sent.message, ports.giveBack(sent.message, sent.reason))
      case "later": {
        const attempts = (failures.get(message.messageId)?.attempts ?? 0) + 1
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
      ports.warn("[thread-outbox] queued message delivery failed", error)
      tryLater(messageId)
    } finally {
      dispatching.delete(environmentId)
      showDispatching()
      look()
    }
  }

  /** What is to happen to the first message of a thread, if anything. */
  const nextStep = (message: QueuedThreadMessage) => {
    if (ports.isBeingEdited(message) || blocked.has(message)) return null
    if (Date.now() < (failures.get(message.messageId)?.notBefore ?? 0)) return null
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
    unblock: () => {
      if (blocked.size === 0) return
      blocked.clear()
      look()
    },
    stop: () => {
      isStopped = true
      for (const timer of timers.values()) clearTimeout(timer)
    }
  }
}

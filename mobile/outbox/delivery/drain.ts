import type { EnvironmentId, MessageId } from "@quarnix/contracts/identifiers"
import { isWaiting } from "@quarnix/shared/isWaiting"
import { logFailure } from "@quarnix/shared/logFailure"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import {
  type DeliverySituation,
  isQueuedThreadCreationSendable,
  resolveThreadOutboxDeliveryAction,
  shouldRetryThreadOutboxDelivery,
  threadOutboxRetryDelayMs
} from "../queue/deliveryRules"
import type { QueuedThreadMessage, QueuedThreadMessages } from "../queue/queuedThreadMessage"
import type { Arrival } from "./arrival"
import type { Restored } from "./giveBack"
import type { DestinationThread, Sent } from "./sendQueuedMessage"

/** What is known of a message's computer and conversation at this moment, as one answer of the computer has it. */
export interface MessageSituation extends Omit<
  DeliverySituation,
  "isCreation" | "isThreadListed" | "mayHaveArrived"
> {
  readonly thread: DestinationThread | null
}

export interface DrainPorts {
  readonly queued: () => QueuedThreadMessages
  readonly isBeingEdited: (message: QueuedThreadMessage) => boolean
  readonly situationOf: (message: QueuedThreadMessage) => MessageSituation
  readonly setDispatching: (ids: ReadonlySet<MessageId>) => void
  /** What the conversation itself says of a message. */
  readonly arrivalOf: (message: QueuedThreadMessage) => Promise<Arrival>
  /** Tells the user that the computer does not say what became of the message. Resolves if the user gives it up. */
  readonly tellUnanswered: (message: QueuedThreadMessage) => Promise<void>
  readonly send: (message: QueuedThreadMessage, thread: DestinationThread | null) => Promise<Sent>
  /** Removes a message from the queue that the computer has accepted. False if the message has changed since. */
  readonly complete: (message: QueuedThreadMessage, revision: number) => Promise<boolean>
  readonly giveBack: (message: QueuedThreadMessage, reason: string) => Promise<Restored>
  /** Puts a message whose conversation was deleted into the draft of a new task. Also for a task whose case was deleted. */
  readonly giveBackAsTask: (message: QueuedThreadMessage, isGivenUp?: boolean) => Promise<Restored>
  /** Puts a message back into its field, because the user wants to edit it. */
  readonly takeBack: (message: QueuedThreadMessage) => Promise<Restored>
  /** Removes a message from the queue that turned out to be on the computer already. False if the message has changed since. */
  readonly settle: (message: QueuedThreadMessage) => Promise<boolean>
  /** The attachments in the field that the message would come back to. Returns the same list until they change. */
  readonly attachmentsInField: (message: QueuedThreadMessage) => unknown
}

/** How often the computer may refuse a message's settings before the message goes back to the user. */
const MOST_REFUSED_SETTINGS = 3

/** How often a conversation is asked in vain before the user hears of it: with the pauses, some thirty seconds. */
const ASKED_IN_VAIN = 6

/** How long a task waits for a case that is missing in the list. Then it is sent, and the computer says whether the case is there. */
const LISTED_WITHIN_MS = 30_000

interface Failed {
  readonly attempts: number
  readonly notBefore: number
}

/** One step of a delivery. Resolves to false if it has to be tried again later. */
type Work = () => Promise<boolean>

/**
 * Delivers what is queued: one message at a time to each computer, and to each thread in the order in which it was sent.
 * `look` is called whenever something has changed that may let a message go.
 */
export const createThreadOutboxDrain = (ports: DrainPorts) => {
  const failures = new Map<MessageId, Failed>()
  const timers = new Map<MessageId, ReturnType<typeof setTimeout>>()
  /** For each task whose case is missing in the list, the timer of its wait. Null once it has waited long enough. */
  const caseWaits = new Map<MessageId, ReturnType<typeof setTimeout> | null>()
  /** For each computer, the message that is being sent to it. */
  const dispatching = new Map<EnvironmentId, MessageId>()
  /** What a computer has taken and the queue still holds. It is never sent again, even if it was edited since. */
  const taken = new Set<MessageId>()
  /** Messages that could not go back because their field was full, with the attachments that filled it. */
  const blocked = new Map<QueuedThreadMessage, unknown>()
  /** Messages of which the user knows that their computer does not say what became of them. */
  const told = new Set<MessageId>()
  /** Messages that the user has given up. */
  const givenUp = new Set<MessageId>()
  /** Messages whose conversations are being asked whether they have them. */
  const asked = new Set<MessageId>()
  /** What the conversations said. A message that was sent again since is another record, and has no answer here yet. */
  const arrivals = new WeakMap<QueuedThreadMessage, Arrival>()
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
    const tryNow = () => {
      // By the clock, the wait may not be over yet: the phone sets it back now and then. Nothing would end the wait later.
      timers.delete(id)
      look()
    }
    if (!isStopped) timers.set(id, setTimeout(tryNow, delay))
  }

  const isForLater = (id: MessageId): boolean => {
    const failed = failures.get(id)
    return (
      failed !== undefined &&
      timers.has(id) &&
      isWaiting(failed.notBefore, threadOutboxRetryDelayMs(failed.attempts), Date.now())
    )
  }

  /** Whether a task's case may still be listed in a moment. The first call begins the wait. */
  const waitsForCase = (id: MessageId): boolean => {
    const endWait = () => {
      caseWaits.set(id, null)
      look()
    }
    if (!caseWaits.has(id)) caseWaits.set(id, setTimeout(endWait, LISTED_WITHIN_MS))
    return caseWaits.get(id) !== null
  }

  const forgetCaseWait = (id: MessageId) => {
    clearTimeout(caseWaits.get(id) ?? undefined)
    caseWaits.delete(id)
  }

  const restored = async (message: QueuedThreadMessage, result: Promise<Restored>): Promise<boolean> => {
    if ((await result) === "blocked") blocked.set(message, ports.attachmentsInField(message))
    return true
  }

  const send = async (message: QueuedThreadMessage, thread: DestinationThread | null): Promise<boolean> => {
    const { messageId } = message
    const sent = await ports.send(message, thread)
    switch (sent.kind) {
      case "taken":
        taken.add(messageId)
        return ports.complete(sent.message, sent.revision)
      case "changed":
        return true
      case "refused":
        return restored(sent.message, ports.giveBack(sent.message, sent.reason))
      case "later": {
        const attempts = (failures.get(messageId)?.attempts ?? 0) + 1
        const isRefused = sent.error instanceof Error && !shouldRetryThreadOutboxDelivery(sent.error)
        if (!isRefused || sent.error.name === "AttachmentsNotReadyError" || attempts < MOST_REFUSED_SETTINGS)
          return false
        return restored(message, ports.giveBack(message, userFacingErrorText(sent.error, "消息无法发送。")))
      }
    }
  }

  const dispatch = async ({ environmentId, messageId }: QueuedThreadMessage, work: Work) => {
    dispatching.set(environmentId, messageId)
    showDispatching()
    try {
      if (await work()) forgetFailures(messageId)
      else tryLater(messageId)
    } catch (error) {
      logFailure("[thread-outbox] queued message delivery failed", error)
      tryLater(messageId)
    } finally {
      dispatching.delete(environmentId)
      showDispatching()
      look()
    }
  }

  /** Asks a conversation whether it has a message. Other messages to the computer don't wait for the answer. */
  const ask = async (message: QueuedThreadMessage) => {
    const { messageId } = message
    asked.add(messageId)
    const arrival = await ports.arrivalOf(message)
    asked.delete(messageId)
    arrivals.set(message, arrival)
    if (arrival.kind === "unknown") {
      tryLater(messageId)
      if (!told.has(messageId) && (failures.get(messageId)?.attempts ?? 0) >= ASKED_IN_VAIN) {
        told.add(messageId)
        void ports.tellUnanswered(message).then(() => {
          givenUp.add(messageId)
          look()
        })
      }
    }
    look()
  }

  /** The conversation has to say first whether it is there, and has the message. */
  const onceAnswered = (message: QueuedThreadMessage): Work | null => {
    const arrival = arrivals.get(message)
    switch (arrival?.kind) {
      case undefined:
      case "unknown":
        void ask(message)
        return null
      case "there":
        return () => ports.settle(message)
      case "gone":
        return () => restored(message, ports.giveBackAsTask(message))
      case "absent":
        return message.isWantedBack === true
          ? () => restored(message, ports.takeBack(message))
          : () => send(message, arrival.thread)
    }
  }

  /** What is to happen to a message, if anything. */
  const nextWork = (message: QueuedThreadMessage): Work | null => {
    const { creation, environmentId, mayHaveArrived = false, messageId } = message
    if (dispatching.get(environmentId) === messageId || asked.has(messageId)) return null
    if (ports.isBeingEdited(message)) return null
    if (blocked.has(message) && blocked.get(message) === ports.attachmentsInField(message)) return null
    if (isForLater(messageId) && !givenUp.has(messageId)) return null
    if (taken.has(messageId)) return () => ports.settle(message)
    if (givenUp.has(messageId))
      return () => {
        givenUp.delete(messageId)
        return restored(message, ports.giveBackAsTask(message, true))
      }
    const { thread, ...situation } = ports.situationOf(message)
    const isCreation = creation !== undefined
    const action = resolveThreadOutboxDeliveryAction({
      ...situation,
      isCreation,
      isThreadListed: thread !== null,
      mayHaveArrived
    })
    // A computer that has been away meanwhile may have started anew, and gets as long again to list the case.
    if (action !== "delay") forgetCaseWait(messageId)
    switch (action) {
      case "wait":
        return null
      case "ask":
        return onceAnswered(message)
      case "settle":
        return () => ports.settle(message)
      case "return":
        return () => restored(message, ports.giveBackAsTask(message))
      case "delay":
      case "send":
        if (isCreation && !isQueuedThreadCreationSendable(message)) return null
        if (action === "delay" && waitsForCase(messageId)) return null
        return () => send(message, thread)
    }
  }

  function look(): void {
    if (isStopped) return
    for (const messages of Object.values(ports.queued())) {
      for (const message of messages) {
        const work = nextWork(message)
        if (work !== null && !dispatching.has(message.environmentId)) void dispatch(message, work)
        // Each waits behind the one before it, unless that may have arrived and the user knows that nobody can say so.
        if (message.mayHaveArrived !== true || !told.has(message.messageId)) break
      }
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
      for (const id of caseWaits.keys()) forgetCaseWait(id)
    }
  }
}

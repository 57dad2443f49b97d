import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { MessageId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { type QueuedThreadMessage, queuedMessageThreadKey } from "../queue/queuedThreadMessage"

// What became of messages that have left the queue, as long as the app runs.

const cell = <A>(name: string, initial: A) =>
  Atom.make<A>(initial).pipe(Atom.keepAlive, Atom.withLabel(`mobile:${name}`))

type ByThread<A> = ReadonlyMap<ScopedThreadKey, A>

const put = <A>(atom: Atom.Writable<ByThread<A>>, key: ScopedThreadKey, value: A | undefined) =>
  appAtomRegistry.update(atom, (all) => {
    if (value === undefined && !all.has(key)) return all
    const next = new Map(all)
    if (value === undefined) next.delete(key)
    else next.set(key, value)
    return next
  })

/** Messages that the computer has accepted, but the conversation does not show yet. */
export const acknowledgedThreadMessagesAtom = cell<ReadonlyArray<QueuedThreadMessage>>(
  "acknowledged-thread-messages",
  []
)

export const retainAcknowledgedThreadMessage = (message: QueuedThreadMessage): void =>
  appAtomRegistry.update(acknowledgedThreadMessagesAtom, (all) =>
    all.some(({ messageId }) => messageId === message.messageId) ? all : [...all, message]
  )

export const forgetAcknowledgedThreadMessage = ({ messageId }: QueuedThreadMessage): void =>
  appAtomRegistry.update(acknowledgedThreadMessagesAtom, (all) =>
    all.some((each) => each.messageId === messageId)
      ? all.filter((each) => each.messageId !== messageId)
      : all
  )

/** Messages that wait because their computer was asked several times, and does not say whether their conversation exists. */
export const unansweredMessageIdsAtom = cell<ReadonlySet<MessageId>>("unanswered-messages", new Set())

/** Why the last message of a thread came back into the field. */
export const threadSendRejectionsAtom = cell<ByThread<string>>("thread-send-rejections", new Map())

export const recordThreadSendRejection = (threadKey: ScopedThreadKey, reason: string): void =>
  put(threadSendRejectionsAtom, threadKey, reason)

export const clearThreadSendRejection = (threadKey: ScopedThreadKey): void =>
  put(threadSendRejectionsAtom, threadKey, undefined)

/** What became of a task that was to begin a thread. */
export type PendingThreadCreationOutcome =
  | { readonly kind: "delivered"; readonly message: QueuedThreadMessage }
  | { readonly kind: "failed"; readonly message: QueuedThreadMessage; readonly reason: string }

export const pendingThreadCreationOutcomesAtom = cell<ByThread<PendingThreadCreationOutcome>>(
  "pending-thread-creation:outcomes",
  new Map()
)

export const recordPendingThreadCreationOutcome = (outcome: PendingThreadCreationOutcome): void =>
  put(pendingThreadCreationOutcomesAtom, queuedMessageThreadKey(outcome.message), outcome)

export const clearPendingThreadCreationOutcome = (threadKey: ScopedThreadKey): void =>
  put(pendingThreadCreationOutcomesAtom, threadKey, undefined)

import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { MessageId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { files } from "../../platform/storage/files/files"
import { makeThreadOutboxStorage } from "./outboxFiles"
import { createThreadOutboxManager } from "./outboxManager"
import { flattenQueuedThreadMessages, queuedMessageThreadKey } from "./queuedThreadMessage"

/** All messages that no computer has taken yet. */
export const threadOutboxManager = createThreadOutboxManager({
  registry: appAtomRegistry,
  storage: makeThreadOutboxStorage(files)
})

export const queuedMessagesAtom = threadOutboxManager.queuedMessagesByThreadKeyAtom

/** Messages that are open in an editor, and not sent meanwhile. */
export const editingQueuedMessageIdsAtom = Atom.make<ReadonlySet<MessageId>>(new Set<MessageId>()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:thread-outbox:editing-message-ids")
)

export const isBeingEdited = (id: MessageId): boolean =>
  appAtomRegistry.get(editingQueuedMessageIdsAtom).has(id)

export const holdEditingQueuedMessage = (id: MessageId): void => {
  if (!isBeingEdited(id)) appAtomRegistry.update(editingQueuedMessageIdsAtom, (ids) => new Set(ids).add(id))
}

export const releaseEditingQueuedMessage = (id: MessageId): void => {
  if (!isBeingEdited(id)) return
  appAtomRegistry.update(
    editingQueuedMessageIdsAtom,
    (ids) => new Set([...ids].filter((each) => each !== id))
  )
}

/** Messages that are being sent right now, one for each computer. */
export const dispatchingMessageIdsAtom = Atom.make<ReadonlySet<MessageId>>(new Set<MessageId>()).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:thread-outbox:dispatching-message-ids")
)

/** Conversations in which a message waits. New tasks are left out: they have no conversation yet. */
export const queuedThreadKeysAtom = Atom.make(
  (get): ReadonlySet<ScopedThreadKey> =>
    new Set(
      flattenQueuedThreadMessages(get(queuedMessagesAtom))
        .filter(({ creation }) => creation === undefined)
        .map(queuedMessageThreadKey)
    )
).pipe(Atom.withLabel("mobile:thread-outbox:queued-thread-keys"))

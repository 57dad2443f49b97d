import type { EnvironmentId, MessageId } from "@quarnix/contracts/identifiers"
import { safeErrorLogAttributes } from "@quarnix/shared/safeErrorLogAttributes"
import { makeTurns } from "@quarnix/shared/turns"
import * as Atom from "effect/reactivity/Atom"
import type * as AtomRegistry from "effect/reactivity/AtomRegistry"
import type { ThreadOutboxStorage } from "./outboxFiles"
import {
  flattenQueuedThreadMessages,
  groupQueuedThreadMessages,
  type QueuedThreadMessage,
  type QueuedThreadMessages
} from "./queuedThreadMessage"

class ThreadOutboxManagerError extends Error {
  override readonly name = "ThreadOutboxManagerError"
  constructor(operation: "enqueue" | "update" | "remove" | "clear-environment", cause?: unknown) {
    super(`Thread outbox operation ${operation} failed.`, { cause })
  }
}

interface ThreadOutboxManagerOptions {
  readonly registry: AtomRegistry.AtomRegistry
  readonly storage: ThreadOutboxStorage
  readonly warn?: (line: string, error: unknown) => void
}

/**
 * Keeps the queued messages in a cell and on the disk. A message shows before its file exists. A change can name the
 * revision that it was made from: if the message has changed since, nothing happens.
 */
export const createThreadOutboxManager = ({
  registry,
  storage,
  warn = console.warn
}: ThreadOutboxManagerOptions) => {
  const queuedMessagesByThreadKeyAtom = Atom.make<QueuedThreadMessages>({}).pipe(
    Atom.keepAlive,
    Atom.withLabel("mobile:thread-outbox:queued-messages")
  )
  const revisions = new Map<MessageId, number>()
  const inTurn = makeTurns()
  let loading: Promise<boolean> | undefined

  const records = () => flattenQueuedThreadMessages(registry.get(queuedMessagesByThreadKeyAtom))
  const show = (messages: ReadonlyArray<QueuedThreadMessage>) =>
    registry.set(queuedMessagesByThreadKeyAtom, groupQueuedThreadMessages(messages))
  const recordOf = (id: MessageId) => records().find(({ messageId }) => messageId === id)
  const without = (id: MessageId) => records().filter(({ messageId }) => messageId !== id)

  const revisionOf = (id: MessageId): number => revisions.get(id) ?? 0
  const raise = (id: MessageId) => revisions.set(id, revisionOf(id) + 1)
  const isAt = (id: MessageId, revision: number | undefined) =>
    revision === undefined || revisionOf(id) === revision

  /** Writes what the cell holds, for a message that was queued anew while its file was being changed. */
  const rewrite = async (id: MessageId) => {
    const present = recordOf(id)
    if (present !== undefined) await storage.write(present)
  }

  const load = async (): Promise<boolean> => {
    const { messages, unreadable } = await storage.load()
    // What was changed since the start is newer here than on the disk.
    const found = messages.filter(({ messageId }) => revisionOf(messageId) === 0 && !recordOf(messageId))
    if (found.length > 0) show([...found, ...records()])
    return unreadable.length === 0
  }

  return {
    queuedMessagesByThreadKeyAtom,
    revisionOf,

    /**
     * Reads the queue, and resolves to whether all messages could be read. The others are shown in any case, and the next call
     * tries the rest again.
     */
    load: (): Promise<boolean> => {
      loading ??= inTurn(load)
        .catch((error: unknown) => {
          warn("[thread-outbox] failed to load persisted messages", safeErrorLogAttributes(error))
          return false
        })
        .then((isComplete) => {
          if (!isComplete) loading = undefined
          return isComplete
        })
      return loading
    },

    /** What stands in files that are no messages. Null while one cannot be opened: it may be a message after all. */
    unreadableTexts: async (): Promise<ReadonlyArray<string> | null> => {
      const { unreadable } = await inTurn(storage.load)
      const texts = unreadable.filter((text) => text !== null)
      return texts.length === unreadable.length ? texts : null
    },

    /** Resolves once everything asked for before is on the disk. */
    flush: (): Promise<void> => inTurn(async () => undefined),

    enqueue: (message: QueuedThreadMessage): Promise<void> => {
      const { messageId } = message
      raise(messageId)
      show([...without(messageId), message])
      return inTurn(async () => {
        try {
          await storage.write(message)
        } catch (error) {
          if (recordOf(messageId) === message) show(without(messageId))
          if (recordOf(messageId) === undefined) await storage.remove(message).catch(() => undefined)
          throw new ThreadOutboxManagerError("enqueue", error)
        }
      })
    },

    /** Whether this very record is still queued. */
    confirmQueued: (message: QueuedThreadMessage): Promise<boolean> =>
      inTurn(async () => records().includes(message)),

    /**
     * Replaces a message. False if it has changed or was removed meanwhile. With `evenUnsaved`, the change applies even if the
     * disk is full, as long as the app runs.
     */
    update: (
      message: QueuedThreadMessage,
      revision?: number,
      { evenUnsaved = false }: { readonly evenUnsaved?: boolean } = {}
    ): Promise<boolean> =>
      inTurn(async () => {
        const { messageId } = message
        const isCurrent = () => recordOf(messageId) !== undefined && isAt(messageId, revision)
        if (!isCurrent()) return false
        const before = revisionOf(messageId)
        try {
          await storage.write(message)
        } catch (error) {
          if (!evenUnsaved) throw new ThreadOutboxManagerError("update", error)
        }
        if (!isCurrent() || revisionOf(messageId) !== before) {
          await rewrite(messageId).catch(() => undefined)
          return false
        }
        raise(messageId)
        show([...without(messageId), message])
        return true
      }),

    /**
     * Removes a message, and returns its record. Null if it was not in the queue any more, has changed meanwhile, or `guard`
     * forbids it. `guard` is checked again after the file was deleted.
     */
    remove: (
      message: QueuedThreadMessage,
      revision?: number,
      guard: () => boolean = () => true
    ): Promise<QueuedThreadMessage | null> =>
      inTurn(async () => {
        const { messageId } = message
        const before = revisionOf(messageId)
        if (!isAt(messageId, revision) || !guard()) return null
        const removed = recordOf(messageId) ?? null
        try {
          await storage.remove(message)
          if (revisionOf(messageId) !== before || !guard()) {
            await rewrite(messageId)
            return null
          }
        } catch (error) {
          throw new ThreadOutboxManagerError("remove", error)
        }
        show(without(messageId))
        raise(messageId)
        return removed
      }),

    /**
     * Removes what was queued for a computer when this was called. What cannot be read may belong to any computer, and stays.
     */
    clearEnvironment: (environmentId: EnvironmentId): Promise<ReadonlyArray<QueuedThreadMessage>> => {
      const called = new Map(revisions)
      return inTurn(async () => {
        const { messages } = await storage.load().catch((error: unknown) => {
          throw new ThreadOutboxManagerError("clear-environment", error)
        })
        const known = flattenQueuedThreadMessages(groupQueuedThreadMessages([...messages, ...records()]))
        const isUntouched = ({ messageId }: QueuedThreadMessage) =>
          revisionOf(messageId) === (called.get(messageId) ?? 0)
        const removed: Array<QueuedThreadMessage> = []
        for (const message of known) {
          if (message.environmentId !== environmentId || !isUntouched(message)) continue
          try {
            await storage.remove(message)
            if (isUntouched(message)) removed.push(message)
            else await rewrite(message.messageId)
          } catch (error) {
            warn("[thread-outbox] failed to clear persisted message", safeErrorLogAttributes(error))
          }
        }
        const gone = new Set(removed.map(({ messageId }) => messageId))
        show(records().filter(({ messageId }) => !gone.has(messageId)))
        for (const id of gone) raise(id)
        return removed
      })
    }
  }
}

export type ThreadOutboxManager = ReturnType<typeof createThreadOutboxManager>

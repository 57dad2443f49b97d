import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { makeTurns } from "@quarnix/shared/turns"
import * as Schema from "effect/Schema"

// What a lawyer decides while a computer is away waits here until the mailbox has taken it: once, and for each computer
// in the order in which it was decided. A tick that was taken back must not arrive before the tick.

/** The operations that computers carry out for a phone that cannot reach them. */
export const OfflineOperation = Schema.Literals([
  "assistant.decide",
  "assistant.sendPrompt",
  "assistant.answer",
  "workbench.completeEvent",
  "workbench.completeTask",
  "workbench.createEvent",
  "workbench.createTask"
])
export type OfflineOperation = typeof OfflineOperation.Type

export const QueuedOfflineCommand = Schema.Struct({
  /** The caller's own. By it a computer knows that it has carried out the command before. */
  id: Schema.String,
  /** The same for every try, so that the mailbox keeps one copy. */
  envelopeId: Schema.String,
  /** Whose command it is. */
  accountId: Schema.String,
  environmentId: Schema.String,
  op: OfflineOperation,
  payload: Schema.Unknown,
  /** When it was decided, in ISO 8601. */
  createdAt: Schema.String,
  /** Tries that have failed. */
  attempts: Schema.Int,
  nextAttemptAt: Schema.String
})
export type QueuedOfflineCommand = typeof QueuedOfflineCommand.Type

export type OfflineCommand = Pick<QueuedOfflineCommand, "environmentId" | "id" | "op" | "payload">

/**
 * - accepted: the mailbox has it
 * - refused: it will never take it
 * - later: it may the next time
 * - away: nobody answers, for this one or any other
 * - unknown: nobody knows yet how to reach that computer
 */
export type Delivery = "accepted" | "refused" | "later" | "away" | "unknown"

const LONGEST_DELAY_MS = 900_000

export const retryDelayMs = (attempts: number): number =>
  Math.min(30_000 * 2 ** Math.min(Math.max(attempts - 1, 0), 5), LONGEST_DELAY_MS)

export interface OfflineCommandOutboxOptions {
  readonly load: () => Promise<ReadonlyArray<QueuedOfflineCommand>>
  readonly save: (commands: ReadonlyArray<QueuedOfflineCommand>) => Promise<void>
  /** Null while nobody is signed in. */
  readonly accountId: () => string | null
  readonly now: () => number
  readonly makeId: () => string
  readonly deliver: (command: QueuedOfflineCommand) => Promise<Delivery>
  /** Is called whenever the queue has changed. */
  readonly onChange: (commands: ReadonlyArray<QueuedOfflineCommand>) => void
  /** The command will never arrive: whatever the screen showed ahead of it has to be taken back. */
  readonly onGivenUp: (command: QueuedOfflineCommand) => void
}

export const createOfflineCommandOutbox = (options: OfflineCommandOutboxOptions) => {
  const { accountId, deliver, now, onChange, onGivenUp } = options
  const inTurn = makeTurns()
  let queue: ReadonlyArray<QueuedOfflineCommand> = []
  let loading: Promise<void> | undefined
  let passing: Promise<number> | undefined

  const save = () => inTurn(() => options.save(queue))

  /** In one step, whatever else waits meanwhile. */
  const change = (
    next: (commands: ReadonlyArray<QueuedOfflineCommand>) => ReadonlyArray<QueuedOfflineCommand>
  ) => {
    queue = next(queue)
    onChange(queue)
    return save()
  }

  const load = (): Promise<void> => {
    loading ??= options.load().then(
      (stored) => {
        // What was queued since the start comes after it, and counts where it is the same command.
        const ids = new Set(queue.map(({ id }) => id))
        queue = [...stored.filter(({ id }) => !ids.has(id)), ...queue]
        onChange(queue)
      },
      (error: unknown) => {
        loading = undefined
        throw error
      }
    )
    return loading
  }

  const isQueued = ({ envelopeId }: QueuedOfflineCommand) =>
    queue.some((command) => command.envelopeId === envelopeId)

  const remove = ({ envelopeId }: QueuedOfflineCommand) =>
    change((commands) => commands.filter((command) => command.envelopeId !== envelopeId))

  const postpone = ({ envelopeId }: QueuedOfflineCommand) =>
    change((commands) =>
      commands.map((command) => {
        if (command.envelopeId !== envelopeId) return command
        const attempts = command.attempts + 1
        return { ...command, attempts, nextAttemptAt: new Date(now() + retryDelayMs(attempts)).toISOString() }
      })
    )

  const pass = async (): Promise<number> => {
    await load()
    const account = accountId()
    const waiting = new Set<string>()
    let delivered = 0
    for (const command of queue) {
      const { environmentId } = command
      if (command.accountId !== account || waiting.has(environmentId) || !isQueued(command)) continue
      if (Date.parse(command.nextAttemptAt) > now()) {
        waiting.add(environmentId)
        continue
      }
      const outcome = await deliver(command)
      // What was posted was this account's. Whoever signed in meanwhile has a queue of her own.
      if (outcome === "accepted") {
        delivered += 1
        await remove(command)
      } else if (outcome === "refused") {
        await remove(command)
        onGivenUp(command)
      } else {
        waiting.add(environmentId)
        if (outcome !== "unknown") await postpone(command)
      }
      if (outcome === "away" || accountId() !== account) break
    }
    return delivered
  }

  /** Answers how many commands the mailbox has taken. One pass at a time: whoever comes meanwhile waits for it. */
  const drain = (): Promise<number> => {
    passing ??= pass().finally(() => (passing = undefined))
    return passing
  }

  return {
    load,
    drain,

    /** Rejects when it cannot be kept. Whether the mailbox has it already. */
    enqueue: async (command: OfflineCommand): Promise<boolean> => {
      await load()
      const account = accountId()
      if (account === null) throw new Error("Nobody is signed in whose command this could be.")
      const createdAt = new Date(now()).toISOString()
      const queued: QueuedOfflineCommand = {
        ...command,
        envelopeId: options.makeId().toLowerCase(),
        accountId: account,
        createdAt,
        attempts: 0,
        nextAttemptAt: createdAt
      }
      const replaced = queue.filter(({ id }) => id === command.id)
      try {
        await change((commands) => [...commands.filter(({ id }) => id !== command.id), queued])
      } catch (error) {
        // Whoever is told that it failed may decide otherwise.
        queue = queue.flatMap((each) => (each === queued ? replaced : [each]))
        onChange(queue)
        throw error
      }
      // One that is under way has not seen this command.
      await passing?.catch(() => 0)
      await drain().catch(() => 0)
      return !isQueued(queued)
    },

    /** Those of everybody else go. Who signs out keeps hers, and finds them when she is back. */
    keepOnly: async (account: string): Promise<void> => {
      await load()
      if (queue.some((command) => command.accountId !== account)) {
        await change((commands) => commands.filter((command) => command.accountId === account))
      }
    },

    clearEnvironment: async (environmentId: EnvironmentId): Promise<void> => {
      await load()
      await change((commands) => commands.filter((command) => command.environmentId !== environmentId))
    }
  }
}

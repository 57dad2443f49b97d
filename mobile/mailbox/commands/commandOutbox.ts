import { MAX_IDS_PER_REQUEST } from "@quarnix/contracts/account/mailbox"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { doublingDelay } from "@quarnix/shared/doublingDelay"
import { isWaiting } from "@quarnix/shared/isWaiting"
import { makePasses } from "@quarnix/shared/passes"
import { type CommandQueueOptions, createCommandQueue } from "./commandQueue"
import {
  after,
  type AskedCommands,
  decidedAt,
  type News,
  type OfflineCommand,
  type QueuedOfflineCommand,
  type Receipt,
  type Refusal,
  renewCommand
} from "./queuedCommand"

// What a lawyer decides while a computer is away waits here until that computer has taken it: once, and for each
// computer in the order in which it was decided. A tick that was taken back must not arrive before the tick.

/**
 * - posted: the mailbox has it
 * - refused: it will never take it
 * - later: it may the next time
 * - away: the mailbox does not answer, for this one or any other
 * - unknown: it was not tried, as the phone has no network, or nobody knows yet how to reach that computer
 * - old: it could go, but was decided so long ago that the lawyer is asked first
 */
export type Delivery = "posted" | "refused" | "later" | "away" | "unknown" | "old"

/** How long a computer that is awake may take to fetch its letters. */
const FETCHED_WITHIN_MS = 300_000

export const retryDelayMs = doublingDelay(30_000, 900_000)

export interface OfflineCommandOutboxOptions extends CommandQueueOptions {
  /** The id of the account that is signed in, or null. */
  readonly accountId: () => string | null
  readonly now: () => number
  readonly makeId: () => string
  /** Asks the computer itself, unless the command is too old for that. Null when it does not answer. */
  readonly call: (command: QueuedOfflineCommand) => Promise<"done" | "old" | Refusal | null>
  readonly isConnected: (environmentId: string) => boolean
  readonly post: (command: QueuedOfflineCommand) => Promise<Delivery>
  /** The mailbox's answers, by the ids of envelopes. An envelope that is missing in the result has not changed. */
  readonly receipts: (envelopeIds: ReadonlyArray<string>) => Promise<ReadonlyMap<string, Receipt>>
  /** Called when the computer has the command, before it leaves the queue. */
  readonly onDone: (command: QueuedOfflineCommand) => void
  /** The computer itself has said that it has done it, or that it will not. */
  readonly onAnswered: (command: QueuedOfflineCommand, refusal: Refusal | null) => void
  /** Whether the lawyer has to be asked before the command is sent. `call` and `post` use the same rule. */
  readonly isOld: (command: QueuedOfflineCommand) => boolean
  /**
   * Tells the lawyer of a command that was given up, or of all that are old. Resolves with whether she wants them to go out
   * all the same.
   */
  readonly ask: (commands: AskedCommands) => Promise<boolean>
}

export const createOfflineCommandOutbox = (options: OfflineCommandOutboxOptions) => {
  const { accountId, makeId, now, onAnswered, onDone } = options
  const queue = createCommandQueue(options)
  /** Envelopes that no mailbox can have: they were made since the start, and never posted. */
  const unposted = new Set<string>()
  /** True if the mailbox has not answered in this pass. */
  let isMailboxAway = false
  /** For each envelope in a mailbox, when its computer was first seen awake without fetching it. */
  const lyingSince = new Map<string, number>()

  const makeEnvelopeId = () => {
    const envelopeId = makeId().toLowerCase()
    unposted.add(envelopeId)
    return envelopeId
  }

  /** Puts a command at the end of the queue, where it is held. `saving` resolves when it has been saved. */
  const add = (command: OfflineCommand, isAsked: boolean) => {
    const account = accountId()
    if (account === null) throw new Error("Nobody is signed in whose command this could be.")
    const envelopeId = makeEnvelopeId()
    const queued = { ...command, ...decidedAt(now()), envelopeId, accountId: account, isAsked }
    queue.hold([queued])
    const saving = queue.change((commands) => [...commands.filter(({ id }) => id !== command.id), queued])
    return { queued, saving }
  }

  const replace = ({ envelopeId }: QueuedOfflineCommand, next: QueuedOfflineCommand | null) =>
    queue.update((each) => (each.envelopeId === envelopeId ? next : each))

  /**
   * The user's commands in these states. Each comes as it is by then, because it may change while others are sent. Ends when
   * somebody else signs in.
   */
  function* commandsIn(...states: ReadonlyArray<QueuedOfflineCommand["state"]>) {
    const account = accountId()
    for (const { envelopeId } of queue.all()) {
      if (accountId() !== account) return
      const command = queue.find(envelopeId)
      if (command?.accountId === account && states.includes(command.state)) yield command
    }
  }

  /** The commands leave the disk only with the lawyer's answer: if the app ends before that, the next start asks again. */
  const askLawyer = async (...asked: AskedCommands): Promise<void> => {
    queue.hold(asked)
    const isWanted = await options.ask(asked)
    const saving = queue.update((each) => {
      if (!asked.some(({ envelopeId }) => envelopeId === each.envelopeId)) return each
      return isWanted ? renewCommand(each, now(), { makeEnvelopeId, makeId }) : null
    })
    queue.release(asked)
    await saving
    void drainAnew()
  }

  /**
   * Asks about the user's failed commands. A command is not among them if its computer was removed or somebody else signed in
   * before it failed.
   */
  const askAboutFailed = () => {
    for (const command of commandsIn("failed")) if (!queue.isHeld(command)) void askLawyer(command)
  }

  /** Asks about all old commands for a computer in one question. */
  const askAboutOld = (environmentId: string) => {
    const [first, ...others] = [...commandsIn("waiting")].filter(
      (each) => each.environmentId === environmentId && !queue.isHeld(each) && options.isOld(each)
    )
    if (first !== undefined) void askLawyer(first, ...others)
  }

  /** Brings a command into its next state, and tells screens and the lawyer. */
  const hear = async (command: QueuedOfflineCommand, news: News): Promise<void> => {
    const next = after(command, news)
    if (next === command) return
    if (command.state !== "taken" && (next === null || next.state === "taken")) onDone(command)
    if (news === "done") onAnswered(command, null)
    if (typeof news === "object") onAnswered(command, news)
    await replace(command, next)
    if (next?.state === "failed") askAboutFailed()
  }

  /**
   * Whether a computer that is awake does not come for a command: nobody is signed in there any more, or it was set up anew and has
   * another mailbox. Everything that is decided later would follow the command there.
   */
  const isLeftLying = ({ environmentId, envelopeId }: QueuedOfflineCommand): boolean => {
    if (!options.isConnected(environmentId)) return false
    const since = lyingSince.get(envelopeId) ?? now()
    lyingSince.set(envelopeId, since)
    return now() - since >= FETCHED_WITHIN_MS
  }

  /**
   * Asks the mailbox about all commands that it may have. It may have one although its answer was lost: if the phone gave that
   * to the computer as well, the computer would do it twice, and the second time undo what was decided in between.
   */
  const askMailbox = async (): Promise<void> => {
    const account = accountId()
    const envelopes = [...commandsIn("waiting", "posted")].map(({ envelopeId }) => envelopeId)
    const tried = envelopes.filter((envelopeId) => !unposted.has(envelopeId))
    for (let from = 0; from < tried.length && accountId() === account; from += MAX_IDS_PER_REQUEST) {
      const receipts = await options.receipts(tried.slice(from, from + MAX_IDS_PER_REQUEST))
      for (const command of commandsIn("waiting", "posted")) {
        const receipt = receipts.get(command.envelopeId)
        if (receipt === "pending" && isLeftLying(command)) {
          await replace(command, {
            ...command,
            state: "waiting",
            envelopeId: makeEnvelopeId(),
            isAsked: true
          })
        } else if (receipt !== undefined) await hear(command, receipt)
      }
    }
  }

  /** Resolves with false when the computer does not answer, so that the command may go into its mailbox. */
  const askComputer = async (command: QueuedOfflineCommand): Promise<boolean> => {
    const answer = await options.call(command)
    if (answer === "old") askAboutOld(command.environmentId)
    else if (answer !== null) await hear(command, answer)
    return answer !== null
  }

  /** Puts the command into the computer's mailbox, unless that has just failed. */
  const post = async (command: QueuedOfflineCommand): Promise<void> => {
    if (isMailboxAway || isWaiting(Date.parse(command.nextAttemptAt), retryDelayMs(command.attempts), now()))
      return
    unposted.delete(command.envelopeId)
    const delivery = await options.post(command)
    isMailboxAway = delivery === "away"
    if (delivery === "posted") await hear(command, "pending")
    else if (delivery === "refused") await hear(command, "expired")
    else if (delivery === "old") askAboutOld(command.environmentId)
    else if (delivery !== "unknown") {
      const attempts = command.attempts + 1
      const nextAttemptAt = new Date(now() + retryDelayMs(attempts)).toISOString()
      await replace(command, { ...command, attempts, nextAttemptAt })
    }
  }

  const pass = async (): Promise<number> => {
    await queue.load()
    await queue.flush().catch(() => undefined)
    await askMailbox().catch(() => undefined)
    askAboutFailed()
    for (const command of commandsIn("taken")) await askComputer(command)
    isMailboxAway = false
    let delivered = 0
    // Each computer gets its commands in the order in which they were decided. So one that waits holds up all later ones.
    const [waiting, inMailbox] = [new Set<string>(), new Set<string>()]
    for (const command of commandsIn("waiting", "posted")) {
      const { environmentId, envelopeId, state } = command
      if (waiting.has(environmentId)) continue
      if (state === "waiting" && !queue.isHeld(command)) {
        // While an earlier one lies in the mailbox, this one must go there too. The computer would do it first otherwise.
        const isSettled = !inMailbox.has(environmentId) && (await askComputer(command))
        // A command must never be posted with another account's token.
        if (!isSettled && accountId() === command.accountId) await post(command)
      }
      const stateNow = queue.find(envelopeId)?.state
      if (stateNow === "waiting") waiting.add(environmentId)
      if (stateNow === "posted") inMailbox.add(environmentId)
      if (state === "waiting" && (stateNow === undefined || stateNow === "posted")) delivered += 1
    }
    return delivered
  }

  /**
   * Sends what is waiting, and resolves to how many commands have left the phone. A call during a pass starts another one
   * afterwards, because the running pass does not see new commands, or a computer that has just connected.
   */
  const drain = makePasses(pass)

  const drainAnew = () => drain().catch(() => 0)

  return {
    load: queue.load,
    flush: queue.flush,
    drain,

    /**
     * Rejects when the command cannot be saved. Once it is, and before it is shown, `onSaved` is called. `sent` resolves after
     * the first attempt to send it.
     */
    enqueue: async (
      command: OfflineCommand,
      onSaved?: () => void
    ): Promise<{ readonly sent: Promise<unknown> }> => {
      await queue.load()
      const replaced = queue.all().find(({ id }) => id === command.id) ?? null
      const { queued, saving } = add(command, false)
      try {
        await saving
        onSaved?.()
      } catch (error) {
        // The caller reports a failure, so the command must not be sent later after all.
        void replace(queued, replaced)
        throw error
      } finally {
        queue.release([queued])
      }
      return { sent: drainAnew() }
    },

    /**
     * Saves a command before the computer itself is asked to carry it out. If the app ends before the answer, the next start
     * finds the command waiting. It is sent even if the disk is full. The caller has to call `letGo` or `leaveWaiting`
     * afterwards.
     */
    hold: async (command: OfflineCommand) => {
      await queue.load()
      const { queued, saving } = add(command, true)
      await saving.catch(() => undefined)
      return {
        /** To be called when the computer has answered. */
        letGo: async (): Promise<void> => {
          await replace(queued, null)
          queue.release([queued])
          // What was decided meanwhile has waited for this.
          if (queue.all().length > 0) void drainAnew()
        },
        /** The computer has not answered, so the command is sent later. Rejects when it cannot be saved, and is dropped. */
        leaveWaiting: async (): Promise<void> => {
          try {
            await queue.flush()
          } catch (error) {
            await replace(queued, null)
            throw error
          } finally {
            queue.release([queued])
          }
          void drainAnew()
        }
      }
    },

    /**
     * Asks the lawyer about what a computer has refused elsewhere, as about all that fails. Until then, her words stay on the disk.
     * `isAsked` if an earlier try had no answer. What was refused at once is not there, even if the same was done before.
     */
    giveUp: async (command: OfflineCommand, refusal: Refusal, isAsked: boolean): Promise<void> => {
      await queue.load()
      const { queued, saving } = add(command, isAsked)
      saving.catch(() => undefined)
      queue.release([queued])
      await hear(queued, refusal)
    },

    /** Deletes what the present user has decided for that computer. Those of others wait for their next sign-in. */
    clearEnvironment: async (environmentId: EnvironmentId): Promise<void> => {
      await queue.load()
      const account = accountId()
      await queue.change((commands) =>
        commands.filter((command) => command.environmentId !== environmentId || command.accountId !== account)
      )
    }
  }
}

import { MAX_IDS_PER_REQUEST } from "@quarnix/contracts/account/mailbox"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { doublingDelay } from "@quarnix/shared/doublingDelay"
import { isWaiting } from "@quarnix/shared/isWaiting"
import { loadOnce } from "@quarnix/shared/loadOnce"
import { makePasses } from "@quarnix/shared/passes"
import { makeTurns } from "@quarnix/shared/turns"
import * as Schema from "effect/Schema"
import { renewCommand } from "./renewCommand"

// What a lawyer decides while a computer is away waits here until that computer has taken it: once, and for each
// computer in the order in which it was decided. A tick that was taken back must not arrive before the tick.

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

/**
 * A card may have been decided elsewhere before, the case of a hearing may be gone, and a steward may be busy with the last
 * question. A mailbox does not tell what came of a command, so the computer is asked: it does each of these once, and says
 * so or refuses again.
 */
const ASKED_ABOUT: ReadonlySet<OfflineOperation> = new Set([
  "assistant.answer",
  "assistant.decide",
  "assistant.sendPrompt",
  "workbench.createEvent",
  "workbench.createTask"
])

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
  /** Tries at the mailbox that have failed. The computer itself is asked whenever it is connected. */
  attempts: Schema.Int,
  nextAttemptAt: Schema.String,
  /** It lies in the computer's mailbox. */
  isPosted: Schema.optionalKey(Schema.Boolean),
  /** The computer was asked itself, and may have done it: nobody has heard its answer. */
  isAsked: Schema.optionalKey(Schema.Boolean),
  /** A mailbox that had it knows nothing of it any more. It has gone there, or to the computer, once again. */
  isForgotten: Schema.optionalKey(Schema.Boolean),
  /** What it was decided about, as the screen called it. */
  title: Schema.optionalKey(Schema.String),
  /** The name under which is kept what was chosen for it. That stays until the computer has done it. */
  chosen: Schema.optionalKey(Schema.String),
  /** The computer has taken it from its mailbox, and has not said yet what came of it. */
  isTaken: Schema.optionalKey(Schema.Boolean),
  /** Why the computer will not do it, or null where it never got there. It waits for the lawyer's word. */
  givenUp: Schema.optionalKey(Schema.NullOr(Schema.String))
})
export type QueuedOfflineCommand = typeof QueuedOfflineCommand.Type

/** Its computer has had it, and nobody has heard what came of it. It may not know the command again. */
export const mayBeDone = ({ isAsked, isTaken }: QueuedOfflineCommand): boolean =>
  isAsked === true || isTaken === true

export type OfflineCommand = Pick<
  QueuedOfflineCommand,
  "chosen" | "environmentId" | "id" | "op" | "payload" | "title"
>

/** A command that is on the disk while its computer is asked for it. It ends with either of these. */
export interface HeldCommand {
  /** The computer has answered. */
  readonly letGo: () => Promise<void>
  /** It has not, and gets the command as one that waits. Rejects when that cannot be saved, and then nobody gets it. */
  readonly leaveWaiting: () => Promise<void>
}

/**
 * - posted: the mailbox has it
 * - refused: it will never take it
 * - later: it may the next time
 * - away: the mailbox does not answer, for this one or any other
 * - unknown: it was not tried, as the phone has no network, or nobody knows yet how to reach that computer
 * - old: it could go, but was decided so long ago that the lawyer is asked first
 */
export type Delivery = "posted" | "refused" | "later" | "away" | "unknown" | "old"

/** What became of a posted command. */
export type Receipt = "pending" | "delivered" | "expired" | "unknown"

/** What a computer says of a command that it will not carry out. */
export interface Refusal {
  readonly reason: string
}

export const retryDelayMs = doublingDelay(30_000, 900_000)

export interface OfflineCommandOutboxOptions {
  readonly load: () => Promise<ReadonlyArray<QueuedOfflineCommand>>
  readonly save: (commands: ReadonlyArray<QueuedOfflineCommand>) => Promise<void>
  /** Notes at once what is still to be saved, for a start that comes before that. Null once all is. */
  readonly noteUnsaved: (commands: ReadonlyArray<QueuedOfflineCommand> | null) => void
  /** Null while nobody is signed in. */
  readonly accountId: () => string | null
  readonly now: () => number
  readonly makeId: () => string
  /** Asks the computer itself, unless the command is too old for that. Null when it does not answer. */
  readonly call: (command: QueuedOfflineCommand) => Promise<"done" | "old" | Refusal | null>
  readonly post: (command: QueuedOfflineCommand) => Promise<Delivery>
  /** By the ids of envelopes. Those that are not named stay as they were. */
  readonly receipts: (envelopeIds: ReadonlyArray<string>) => Promise<ReadonlyMap<string, Receipt>>
  /** Is called whenever the queue has changed. */
  readonly onChange: (commands: ReadonlyArray<QueuedOfflineCommand>) => void
  /** The computer has it. Called before it leaves the queue. */
  readonly onDone: (command: QueuedOfflineCommand) => void
  /** The computer itself has said that it has done it, or that it will not. */
  readonly onAnswered: (command: QueuedOfflineCommand, refusal: Refusal | null) => void
  /** Whether the lawyer is asked before it goes out. */
  readonly isOld: (command: QueuedOfflineCommand) => boolean
  /**
   * Tells the lawyer of a command that was given up, or of all that are old. Resolves with whether she wants them to go out
   * all the same.
   */
  readonly ask: (
    commands: readonly [QueuedOfflineCommand, ...ReadonlyArray<QueuedOfflineCommand>]
  ) => Promise<boolean>
}

export const createOfflineCommandOutbox = (options: OfflineCommandOutboxOptions) => {
  const { accountId, now, onAnswered, onChange, onDone } = options
  const inTurn = makeTurns()
  /** The envelopes that no mailbox can have: they are from this start, and none was asked to take them. */
  const unposted = new Set<string>()
  let queue: ReadonlyArray<QueuedOfflineCommand> = []
  /** What the file holds. It falls behind while the disk is full. */
  let saved = queue
  /**
   * The envelopes of commands that are not to go out: they are being saved, or a computer or the lawyer is being asked
   * about them. Only a later start finds them waiting.
   */
  const held = new Set<string>()

  const save = () => {
    // Its turn comes only after what is being saved already.
    options.noteUnsaved(queue)
    return inTurn(async () => {
      const saving = queue
      try {
        await options.save(saving)
        saved = saving
      } finally {
        // Nobody is to find later what she was told is not saved.
        options.noteUnsaved(saving === queue ? null : queue)
      }
    })
  }

  let shown = queue

  /** What screens make of it takes a while, and the disk would wait for that: they hear only of what they show. */
  const show = () => {
    const next = queue.filter(
      ({ envelopeId, givenUp, isTaken }) => givenUp === undefined && isTaken !== true && !held.has(envelopeId)
    )
    if (next.length === shown.length && next.every((command, place) => command === shown[place])) return
    shown = next
    onChange(next)
  }

  /** Changes the queue at once. Resolves when it has been saved. */
  const change = (
    next: (commands: ReadonlyArray<QueuedOfflineCommand>) => ReadonlyArray<QueuedOfflineCommand>
  ) => {
    queue = next(queue)
    show()
    return save()
  }

  /** For what has happened, whether the disk takes it or not: the next pass writes what it refuses. */
  const note: typeof change = (next) => change(next).catch(() => undefined)

  const load = loadOnce(async () => {
    const stored = await options.load()
    // What was queued since the start comes after it, and counts where it is the same command.
    const ids = new Set(queue.map(({ id }) => id))
    queue = [...stored.filter(({ id }) => !ids.has(id)), ...queue]
    saved = queue
    show()
  })

  /** Puts a command at the end of the queue, where it is held. `saving` resolves when that has been saved. */
  const add = (command: OfflineCommand, isAsked: boolean) => {
    const account = accountId()
    if (account === null) throw new Error("Nobody is signed in whose command this could be.")
    const createdAt = new Date(now()).toISOString()
    const queued: QueuedOfflineCommand = {
      ...command,
      envelopeId: options.makeId().toLowerCase(),
      accountId: account,
      createdAt,
      attempts: 0,
      nextAttemptAt: createdAt,
      ...(isAsked && { isAsked })
    }
    unposted.add(queued.envelopeId)
    held.add(queued.envelopeId)
    const saving = change((commands) => [...commands.filter(({ id }) => id !== command.id), queued])
    return { queued, saving }
  }

  /** Resolves once everything is on the disk that was decided before. */
  const flush = async (): Promise<void> => {
    await load()
    await inTurn(async () => undefined)
    if (queue !== saved) await save()
  }

  const isQueued = ({ envelopeId }: QueuedOfflineCommand) =>
    queue.some((command) => command.envelopeId === envelopeId)

  const remove = ({ envelopeId }: QueuedOfflineCommand) =>
    note((commands) => commands.filter((command) => command.envelopeId !== envelopeId))

  const replace = (
    { envelopeId }: QueuedOfflineCommand,
    next: (command: QueuedOfflineCommand) => Partial<QueuedOfflineCommand>
  ) =>
    note((commands) =>
      commands.map((command) =>
        command.envelopeId === envelopeId ? { ...command, ...next(command) } : command
      )
    )

  const markPosted = async (command: QueuedOfflineCommand) => {
    if (command.isPosted !== true) await replace(command, () => ({ isPosted: true }))
  }

  const postpone = (command: QueuedOfflineCommand) =>
    replace(command, ({ attempts }) => ({
      attempts: attempts + 1,
      nextAttemptAt: new Date(now() + retryDelayMs(attempts + 1)).toISOString()
    }))

  const endDone = (command: QueuedOfflineCommand) => {
    if (command.isTaken !== true) onDone(command)
    onAnswered(command, null)
    return remove(command)
  }

  const endTaken = (command: QueuedOfflineCommand) => {
    onDone(command)
    return ASKED_ABOUT.has(command.op) ? replace(command, () => ({ isTaken: true })) : remove(command)
  }

  /** The commands leave the disk only with her answer: if the app ends before that, the next start asks again. */
  const askLawyer = async (
    ...asked: readonly [QueuedOfflineCommand, ...ReadonlyArray<QueuedOfflineCommand>]
  ): Promise<void> => {
    for (const { envelopeId } of asked) held.add(envelopeId)
    show()
    const isWanted = await options.ask(asked)
    const answered = new Map<string, ReadonlyArray<QueuedOfflineCommand>>()
    for (const command of asked) {
      const { envelopeId } = command
      held.delete(envelopeId)
      const again = isWanted ? [renewCommand(command, { makeId: options.makeId, now: now() })] : []
      for (const each of again) if (each.envelopeId !== envelopeId) unposted.add(each.envelopeId)
      answered.set(envelopeId, again)
    }
    await note((commands) => commands.flatMap((each) => answered.get(each.envelopeId) ?? [each]))
    void drainAnew()
  }

  /** With all that was decided as long ago for the same computer, so that she is asked once. */
  const askAboutOld = (first: QueuedOfflineCommand) =>
    askLawyer(
      first,
      ...queue.filter(
        (each) =>
          each.envelopeId !== first.envelopeId &&
          each.environmentId === first.environmentId &&
          each.accountId === first.accountId &&
          each.givenUp === undefined &&
          each.isPosted !== true &&
          !held.has(each.envelopeId) &&
          options.isOld(each)
      )
    )

  const giveUp = async (command: QueuedOfflineCommand, refusal: Refusal | null): Promise<void> => {
    const givenUp = refusal?.reason ?? null
    if (refusal !== null) onAnswered(command, refusal)
    await replace(command, () => ({ givenUp }))
    void askLawyer({ ...command, givenUp })
  }

  /**
   * Asks what has become of those that lie in a mailbox. One may have been taken without an answer: carried out from
   * there after the computer was asked itself, it would undo what was decided in between.
   */
  const followUp = async (account: string | null): Promise<void> => {
    const tried = queue.filter(
      (each) =>
        each.accountId === account &&
        each.givenUp === undefined &&
        each.isTaken !== true &&
        !unposted.has(each.envelopeId)
    )
    for (let from = 0; from < tried.length; from += MAX_IDS_PER_REQUEST) {
      const some = tried.slice(from, from + MAX_IDS_PER_REQUEST)
      const receipts = await options.receipts(some.map(({ envelopeId }) => envelopeId))
      if (accountId() !== account) return
      for (const command of some) {
        const receipt = receipts.get(command.envelopeId)
        if (receipt === undefined || !isQueued(command)) continue
        if (receipt === "expired") await giveUp(command, null)
        else if (receipt === "pending") await markPosted(command)
        else if (receipt === "delivered") await endTaken(command)
        else if (command.isPosted !== true) continue
        // The mailbox forgets what was taken some time ago, and also what nobody came for. A computer that has done it
        // does not do it again, so it is sent once more. A mailbox that forgets that too had it taken each time.
        else if (command.isForgotten === true) await endTaken(command)
        else await replace(command, () => ({ isPosted: false, isAsked: true, isForgotten: true }))
      }
    }
  }

  const pass = async (): Promise<number> => {
    await load()
    if (queue !== saved) await save().catch(() => undefined)
    const account = accountId()
    await followUp(account).catch(() => undefined)
    const [waiting, inMailbox] = [new Set<string>(), new Set<string>()]
    let isMailboxAway = false
    let delivered = 0
    for (const { envelopeId, environmentId } of queue) {
      if (accountId() !== account) break
      // While others were asked, she may have had it go out anew.
      const command = queue.find((each) => each.envelopeId === envelopeId)
      if (command?.accountId !== account || waiting.has(environmentId)) continue
      if (command.givenUp !== undefined) {
        if (!held.has(command.envelopeId)) void askLawyer(command)
        continue
      }
      // What was decided later must not overtake it.
      if (held.has(command.envelopeId)) {
        waiting.add(environmentId)
        continue
      }
      if (command.isTaken === true) {
        const said = await options.call(command)
        if (said === "done") await endDone(command)
        else if (said !== null && said !== "old") await giveUp(command, said)
        continue
      }
      if (command.isPosted === true) {
        inMailbox.add(environmentId)
        continue
      }
      // An earlier command may still lie in the computer's mailbox. This one must follow it there, to be carried out
      // after it.
      const called = inMailbox.has(environmentId) ? null : await options.call(command)
      if (called === "done") {
        delivered += 1
        await endDone(command)
        continue
      }
      if (called === "old") {
        waiting.add(environmentId)
        void askAboutOld(command)
        continue
      }
      if (called !== null) {
        await giveUp(command, called)
        continue
      }
      if (accountId() !== account) break
      // However long the mailbox did not answer, a computer that is back is asked at once.
      if (isWaiting(Date.parse(command.nextAttemptAt), retryDelayMs(command.attempts), now())) {
        waiting.add(environmentId)
        continue
      }
      unposted.delete(command.envelopeId)
      // The account was checked right before, because a command must never be sent with another account's token.
      const outcome = isMailboxAway ? "unknown" : await options.post(command)
      if (outcome === "posted") {
        delivered += 1
        inMailbox.add(environmentId)
        await markPosted(command)
      } else if (outcome === "refused") {
        await giveUp(command, null)
      } else {
        waiting.add(environmentId)
        if (outcome === "old") void askAboutOld(command)
        else if (outcome !== "unknown") await postpone(command)
        if (outcome === "away") isMailboxAway = true
      }
    }
    return delivered
  }

  /**
   * Answers how many commands have left the phone. A pass that is under way has not seen what was queued since it began, nor
   * that a computer has come.
   */
  const drain = makePasses(pass)

  const drainAnew = () => drain().catch(() => 0)

  return {
    load,
    drain,
    flush,

    /**
     * Rejects when the command cannot be saved. Once it is, and before it is shown, `onSaved` is called. `sent` resolves after
     * the first attempt to send it.
     */
    enqueue: async (
      command: OfflineCommand,
      onSaved?: () => void
    ): Promise<{ readonly sent: Promise<unknown> }> => {
      await load()
      const replaced = queue.filter(({ id }) => id === command.id)
      const { queued, saving } = add(command, false)
      try {
        await saving
        onSaved?.()
      } catch (error) {
        // The caller reports a failure, so the command must not be sent later after all.
        queue = queue.flatMap((each) => (each === queued ? replaced : [each]))
        throw error
      } finally {
        held.delete(queued.envelopeId)
        show()
      }
      return { sent: drainAnew() }
    },

    /**
     * Writes down what a computer is about to be asked for. If the app ends before the answer, the next start finds it
     * waiting. A full disk keeps nobody from asking.
     */
    hold: async (command: OfflineCommand): Promise<HeldCommand> => {
      await load()
      const { queued, saving } = add(command, true)
      await saving.catch(() => undefined)
      return {
        letGo: async () => {
          await remove(queued)
          held.delete(queued.envelopeId)
          // What was decided meanwhile has waited for this.
          if (queue.length > 0) void drainAnew()
        },
        leaveWaiting: async () => {
          try {
            await flush()
          } catch (error) {
            await remove(queued)
            throw error
          } finally {
            held.delete(queued.envelopeId)
          }
          show()
          void drainAnew()
        }
      }
    },

    /** Deletes what the present user has decided for that computer. Those of others wait for their next sign-in. */
    clearEnvironment: async (environmentId: EnvironmentId): Promise<void> => {
      await load()
      const account = accountId()
      await change((commands) =>
        commands.filter((command) => command.environmentId !== environmentId || command.accountId !== account)
      )
    }
  }
}

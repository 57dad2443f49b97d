import { isRpcClientError } from "@quarnix/client-runtime/rpc/environmentRpc"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { UNCONFIRMED, whyAway } from "../connection/away"
import type { Known } from "../connection/cachedQuery"
import { CLOCKS_DIFFER_MS, nextMoment } from "../connection/moments"
import { keptValues } from "../kept/keptValues"
import { uuidv4 } from "../persistence/identifiers"
import { saveBeforeEnd } from "../platform/device/savedBeforeEnd"
import { UserFacingError, userFacingErrorText } from "../theme/text/errorTexts"
import { addedDatesAtom, forgetAddedDate, keepAddedDate } from "./addedDates"
import {
  callComputer,
  isConnected,
  isRefusal,
  NOT_DONE,
  type AnyOperation,
  type OperationInput,
  type OperationReply
} from "./commands/callComputer"
import {
  offlineCommandOutbox,
  offlineCommandsAtom,
  subscribeAnsweredCommands,
  subscribeDoneCommands
} from "./commands/offlineCommands"
import type { OfflineCommand, OfflineOperation } from "./commands/queuedCommand"
import { takesCommandsAsleepAtom } from "./commands/sleepingComputers"
import { workbenchOf } from "./records/workbenchAnswers"

// What a lawyer decides shows at once, on every screen: long before a computer that sleeps has carried it out, and until
// an answer comes that was asked for afterwards.

export type Decision = AnyOperation & {
  readonly environmentId: string
  readonly id: string
  /** In ISO 8601. */
  readonly decidedAt: string
  /** It waits for a computer that could not be reached. */
  readonly isQueued: boolean
  /** What the computer answered. */
  readonly reply?: unknown
  /** The moment at which the computer had carried it out. Null until then, and 0 where that was before this start. */
  readonly doneAt: number | null
}

/** How many carried-out decisions are kept, because the computer's next answer may not contain them yet. */
const MOST_DONE = 200

/** Those that a computer is asked for right now, and those that are done. */
const inHandAtom = Atom.make<ReadonlyArray<Decision>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:decisions-in-hand")
)

/** What waits was written by this phone, from an operation and its input. */
const operationOf = ({ op, payload }: Pick<OfflineCommand, "op" | "payload">) =>
  ({ op, payload }) as AnyOperation

const update = (next: (decisions: ReadonlyArray<Decision>) => ReadonlyArray<Decision>) =>
  appAtomRegistry.update(inHandAtom, next)

const forget = (id: string) => update((decisions) => decisions.filter((each) => each.id !== id))

const remember = (decision: Decision) => {
  update((decisions) => [...decisions.filter(({ id }) => id !== decision.id), decision].slice(-MOST_DONE))
  if (decision.doneAt !== null) keepAddedDate(decision)
}

/**
 * Dates and to-dos change with most of what is decided, cards of the steward among it. What the phone keeps of them is
 * older, and the next start would show it. After a refusal, what the lawyer saw may have been out of date.
 */
const askForDates = ({ environmentId, op }: Pick<OfflineCommand, "environmentId" | "op">) => {
  if (op !== "assistant.sendPrompt" && isConnected(environmentId))
    appAtomRegistry.refresh(workbenchOf(EnvironmentId.make(environmentId)))
}

subscribeDoneCommands((command) => {
  const { createdAt: decidedAt, environmentId, id } = command
  remember({ ...operationOf(command), environmentId, id, decidedAt, isQueued: false, doneAt: nextMoment() })
  // A steward that did something meanwhile has other cards when it is asked, and with them come its dates.
  if (command.op.startsWith("workbench.")) askForDates(command)
})

const forgetChosen = ({ chosen }: Pick<OfflineCommand, "chosen">) => {
  if (chosen !== undefined) keptValues.forget(chosen)
}

subscribeAnsweredCommands((command, refusal) => {
  if (refusal === null) forgetChosen(command)
  else {
    forget(command.id)
    forgetAddedDate(command)
  }
  // What it took from its mailbox, it may have done only now.
  if (refusal !== null || command.state === "taken") askForDates(command)
})

/** All that a computer's answers may not show yet, oldest first. */
export const decisionsAtom = Atom.family((environmentId: string) =>
  Atom.make((get): ReadonlyArray<Decision> => {
    const waiting = get(offlineCommandsAtom).filter((command) => command.environmentId === environmentId)
    const isWaiting = new Set(waiting.map(({ id }) => id))
    const inHand = get(inHandAtom).filter(
      (each) => each.environmentId === environmentId && !isWaiting.has(each.id)
    )
    const isOfThisRun = new Set([...isWaiting, ...inHand.map(({ id }) => id)])
    const before = get(addedDatesAtom(environmentId)).filter(({ id }) => !isOfThisRun.has(id))
    return [
      ...before.map((each) => ({ ...each, ...operationOf(each), environmentId, isQueued: false, doneAt: 0 })),
      ...inHand,
      ...waiting.map((command) => ({
        ...operationOf(command),
        environmentId,
        id: command.id,
        decidedAt: command.createdAt,
        isQueued: true,
        doneAt: null
      }))
    ]
  }).pipe(Atom.withLabel(`mobile:decisions:${environmentId}`))
)

/** Whether an answer was asked for too early to show the decision. Where both are from before this start, the clock tells. */
export const isAheadOf = (
  { decidedAt, doneAt }: Decision,
  { askedAt, fetchedAt }: Pick<Known<unknown>, "askedAt" | "fetchedAt">
): boolean =>
  doneAt === 0
    ? askedAt === 0 && fetchedAt !== null && Date.parse(decidedAt) > Date.parse(fetchedAt)
    : doneAt === null || askedAt <= doneAt

/**
 * When a record was made that a computer published at that time, by its own clock. What was decided later is missing in it,
 * even if it comes long after the computer has done that.
 */
export const momentOfRecord = (environmentId: string, publishedAt: string): number => {
  const sure = Date.parse(publishedAt) - CLOCKS_DIFFER_MS
  const missing = appAtomRegistry
    .get(decisionsAtom(environmentId))
    .flatMap(({ decidedAt, doneAt }) => (doneAt !== null && Date.parse(decidedAt) > sure ? [doneAt] : []))
  return Math.min(nextMoment(), ...missing)
}

export type Decided<Operation extends OfflineOperation> =
  | { readonly ok: true; readonly reply: OperationReply<Operation> | null }
  | {
      readonly ok: false
      readonly message: string
      /** The computer was asked and has not answered: it may have done it. */
      readonly isUnconfirmed?: boolean
    }

interface NewDecision<Operation extends OfflineOperation> {
  readonly environmentId: string
  readonly op: Operation
  readonly payload: OperationInput<Operation>
  /** The computer carries out each id only once. */
  readonly id?: string
  /** What it is about, as the screen calls it. Should it come to nothing, the lawyer is told with that. */
  readonly title?: string | undefined
  /** The name under which is kept what was chosen for it. That is forgotten once the computer has done it, and not before. */
  readonly chosen?: string | undefined
  /** False for what only a connected computer can do. */
  readonly mayWait?: boolean
  /**
   * Whoever asks has it on the disk until there is an answer, such as the form in which it was written. Written down
   * here too, it would go out by itself after a sudden end, and stand in the form all the same.
   */
  readonly isKept?: boolean
  /**
   * Called once it is on the disk, and before any screen shows it. What is drawn before that holds up the disk, and she
   * would have seen done what a sudden end of the app undoes.
   */
  readonly onKept?: (() => void) | undefined
}

saveBeforeEnd(offlineCommandOutbox.flush)

/** Has the computer answer, or leaves it the command as one that waits. Then the reply is null. */
const askOrLeave = async <Operation extends OfflineOperation>(
  command: OfflineCommand & { readonly op: Operation; readonly payload: OperationInput<Operation> },
  { isKept = false, mayWait = true, onKept }: Pick<NewDecision<Operation>, "isKept" | "mayWait" | "onKept">,
  showAsked: () => void
): Promise<OperationReply<Operation> | null> => {
  const { environmentId, op, payload } = command
  const isAway = !isConnected(environmentId)
  // Earlier decisions that still wait must arrive first.
  const isNext = !appAtomRegistry
    .get(offlineCommandsAtom)
    .some((each) => each.environmentId === environmentId)
  const canWait = mayWait && (!isNext || appAtomRegistry.get(takesCommandsAsleepAtom(environmentId)))
  if (isAway && !canWait) throw new UserFacingError(whyAway())
  if (canWait && (isAway || !isNext)) {
    await offlineCommandOutbox.enqueue(command, onKept)
    return null
  }
  const held = mayWait && !isKept ? await offlineCommandOutbox.hold(command) : null
  onKept?.()
  showAsked()
  try {
    const reply = await callComputer(environmentId, op, payload)
    void held?.letGo()
    return reply
  } catch (error) {
    // What is on the disk already waits there, also for a computer without a mailbox.
    if (isRefusal(error) || (held === null && !canWait)) {
      void held?.letGo()
      throw error
    }
    await (held === null ? offlineCommandOutbox.enqueue(command) : held.leaveWaiting())
    return null
  }
}

/**
 * Has a computer do something: at once, or as soon as it can be reached, and then the reply is null. A refusal is
 * final, and is not tried again through the mailbox.
 */
export const decide = async <Operation extends OfflineOperation>(
  decision: NewDecision<Operation>
): Promise<Decided<Operation>> => {
  const { chosen, environmentId, id = uuidv4(), op, payload, title } = decision
  const command = {
    environmentId,
    id,
    op,
    payload,
    ...(title !== undefined && { title }),
    ...(chosen !== undefined && { chosen })
  }
  const decidedAt = new Date().toISOString()
  const asked = { ...operationOf(command), environmentId, id, decidedAt, isQueued: false, doneAt: null }
  try {
    const reply = await askOrLeave(command, decision, () => remember(asked))
    if (reply === null) forget(id)
    else {
      remember({ ...asked, reply, doneAt: nextMoment() })
      forgetChosen(command)
      askForDates(command)
    }
    return { ok: true, reply }
  } catch (error) {
    forget(id)
    askForDates(command)
    const message = isRpcClientError(error) ? UNCONFIRMED.detail : userFacingErrorText(error, NOT_DONE)
    return { ok: false, message, isUnconfirmed: !isRefusal(error) }
  }
}

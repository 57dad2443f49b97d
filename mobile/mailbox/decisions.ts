import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { whyAway } from "../connection/away"
import { askUnlessJustAnswered, type Known } from "../connection/cachedQuery"
import { CLOCKS_DIFFER_MS, nextMoment } from "../connection/moments"
import { keptValues } from "../kept/keptValues"
import { uuidv4 } from "../persistence/identifiers"
import { saveBeforeEnd } from "../platform/device/savedBeforeEnd"
import { UserFacingError } from "../theme/text/errorTexts"
import { addedDatesAtom, forgetAddedDate, keepAddedDate } from "./addedDates"
import {
  callComputer,
  isApproval,
  isConnected,
  isRefusal,
  whyNotDone,
  type AnyOperation,
  type OperationInput,
  type OperationReply,
  type WhyNotDone
} from "./commands/callComputer"
import {
  offlineCommandOutbox,
  offlineCommandsAtom,
  subscribeAnsweredCommands,
  subscribeDoneCommands
} from "./commands/offlineCommands"
import type { OfflineCommand, OfflineOperation } from "./commands/queuedCommand"
import { takesCommandsAsleepAtom } from "./commands/sleepingComputers"
import { isListedIn, type ListedDates, tickedIdOf } from "./records/listedDates"
import { workbenchOf } from "./records/workbenchAnswers"

// Every screen shows a decision at once, even if the computer that will carry it out is asleep. The decision is laid over the
// computer's answers until one arrives that the phone asked for after the computer had carried it out, and that shows it.

export type Decision = AnyOperation & {
  readonly environmentId: string
  readonly id: string
  /** In ISO 8601. */
  readonly decidedAt: string
  /** True while the decision waits for a computer that could not be reached. */
  readonly isQueued: boolean
  /** What the computer answered. */
  readonly reply?: unknown
  /**
   * When the computer had carried it out, as a number from `nextMoment`: answers that were asked for earlier do not show the
   * decision. A later moment if the computer listed the decision only then. Null until it is carried out, 0 if that was before
   * this start.
   */
  readonly doneAt: number | null
  /** True if the computer has carried out the decision, and does not list it yet. */
  readonly isUnlisted?: boolean
}

/** How many carried-out decisions are kept, because the computer's next answer may not contain them yet. */
const MOST_DONE = 200

/** Decisions that a connected computer is being asked to carry out, and decisions that have been carried out. */
const inHandAtom = Atom.make<ReadonlyArray<Decision>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:decisions-in-hand")
)

/** The cast is safe: this phone wrote each waiting command from an operation and that operation's input. */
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
 * Asks the computer for its dates and to-dos again. Most decisions change them, also those on the steward's cards, and the
 * next start would show the older list that the phone keeps. After a refusal, what the lawyer saw may have been out of date.
 */
const askForDates = ({ environmentId, op }: Pick<OfflineCommand, "environmentId" | "op">) => {
  if (op !== "assistant.sendPrompt" && isConnected(environmentId))
    appAtomRegistry.refresh(workbenchOf(EnvironmentId.make(environmentId)))
}

const datesOf = (environmentId: string): ListedDates =>
  appAtomRegistry.get(workbenchOf(EnvironmentId.make(environmentId))).answer ?? { events: [], tasks: [] }

/** The dates and to-dos that the lawyer has ticked since the start, as they were listed before. */
const tickedItems = new Map<string, ListedDates>()

const tickedKey = (decision: AnyOperation & Pick<Decision, "environmentId">) =>
  `${decision.environmentId} ${tickedIdOf(decision)}`

/**
 * The ticked date or to-do as its computer listed it last. Some computers no longer list what is done, and the lawyer may take
 * the tick back.
 */
export const listedBefore = (decision: Decision): ListedDates | undefined =>
  tickedItems.get(tickedKey(decision))

const keepListed = (decision: AnyOperation & Pick<Decision, "environmentId">) => {
  const ticked = tickedIdOf(decision)
  if (ticked === null) return
  const { events, tasks } = datesOf(decision.environmentId)
  const listed = {
    events: events.filter(({ eventId }) => eventId === ticked),
    tasks: tasks.filter(({ taskId }) => taskId === ticked)
  }
  if (listed.events.length + listed.tasks.length > 0) tickedItems.set(tickedKey(decision), listed)
}

/** The kinds of the steward's cards that change the calendar. */
const CALENDAR_CARDS = new Set(["deadline_add", "schedule_change"])

/** Whether the lawyer has let the steward change the calendar with a card, or has taken that back. */
const changesCalendar = ({ op, payload, reply }: Decision): boolean =>
  op === "assistant.decide" &&
  (isApproval(payload) || payload.decision === "undo") &&
  CALENDAR_CARDS.has((reply as OperationReply<typeof op> | undefined)?.card?.kind ?? "")

/** Whether the steward still worked on a card when its computer answered the decision. */
const isUnderWay = ({ reply }: Decision): boolean =>
  (reply as Partial<OperationReply<"assistant.decide">> | undefined)?.card?.status === "executing"

/** When the phone looks whether a decision is listed, in milliseconds after it was carried out. */
const LOOKS_AFTER = [2000, 7000, 20_000, 60_000]

/**
 * For how many milliseconds a decision is laid over answers that lack it. If the next answer lacks it too, the computer has
 * dropped it.
 */
export const LONGEST_UNLISTED_MS = 70_000

/**
 * The same for a tick that the computer took from its mailbox. That may have been hours ago, and the lawyer may have decided
 * otherwise at the computer since.
 */
const LONGEST_UNLISTED_FROM_MAILBOX_MS = 10_000

/**
 * Some computers list what they have done only a little later. Until then, the decision stays laid over their answers, and the
 * phone looks a few times whether it has to ask once more. Otherwise a new hearing could be missing for a minute, and the lawyer
 * would enter it again.
 */
const followUntilListed = (done: Decision & { readonly doneAt: number }, isFromMailbox = false) => {
  const { doneAt, environmentId, id, op, reply } = done
  const isTick = tickedIdOf(done) !== null
  const earlierTicks = appAtomRegistry
    .get(inHandAtom)
    .filter((each) => isTick && each.id !== id && tickedKey(each) === tickedKey(done))
  earlierTicks.forEach((each) => forget(each.id))
  // Without the id that the computer gave to a new date, the phone could not tell that it is listed under another title, and the
  // date would stand there twice.
  const isUnlisted = isTick || (op.startsWith("workbench.") && reply !== undefined)
  remember({ ...done, isUnlisted })
  askForDates(done)

  const workbench = workbenchOf(EnvironmentId.make(environmentId))
  const { events } = datesOf(environmentId)
  const look = () => {
    const dates = datesOf(environmentId)
    const isMissing =
      !isListedIn(dates, done) || isUnderWay(done) || (changesCalendar(done) && dates.events === events)
    const isRemembered = appAtomRegistry.get(inHandAtom).some((each) => each.id === id)
    if (isMissing && isRemembered && isConnected(environmentId)) askUnlessJustAnswered([workbench])
  }
  for (const afterMs of LOOKS_AFTER) setTimeout(look, afterMs)
  if (!isUnlisted) return

  /** From now on, only answers that were asked for until `moment` do not show the decision. */
  const end = (moment: number) => {
    stop()
    clearTimeout(timer)
    update((decisions) =>
      decisions.map((each) => (each.id === id ? { ...each, doneAt: moment, isUnlisted: false } : each))
    )
  }
  // The computer may still list an earlier tick of the same item, and only then what the lawyer has decided since.
  const isFirst = !earlierTicks.some((each) => each.isUnlisted)
  const stop = appAtomRegistry.subscribe(workbench, ({ askedAt }) => {
    if (isFirst && askedAt > doneAt && isListedIn(datesOf(environmentId), done)) end(askedAt - 1)
  })
  const giveUp = () => {
    if (isFromMailbox) return end(doneAt)
    // The computer may have listed the decision only after its last answer, and be away since.
    end(nextMoment())
    askForDates(done)
  }
  const timer = setTimeout(giveUp, isFromMailbox ? LONGEST_UNLISTED_FROM_MAILBOX_MS : LONGEST_UNLISTED_MS)
}

subscribeDoneCommands((command, reply) => {
  const { createdAt: decidedAt, environmentId, id } = command
  const done = {
    ...operationOf(command),
    environmentId,
    id,
    decidedAt,
    isQueued: false,
    doneAt: nextMoment()
  }
  // After a command to the steward, the phone asks for the dates once the steward's cards show that it has done something.
  if (command.op.startsWith("workbench.")) followUntilListed({ ...done, reply }, command.state === "posted")
  else remember(done)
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
  // A command that the computer took from its mailbox may have been carried out only now.
  if (refusal !== null || command.state === "taken") askForDates(command)
})

/** All decisions that the computer's answers may not show yet, oldest first. */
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
  { decidedAt, doneAt, isUnlisted = false }: Decision,
  { askedAt, fetchedAt }: Pick<Known<unknown>, "askedAt" | "fetchedAt">
): boolean =>
  isUnlisted ||
  (doneAt === 0
    ? askedAt === 0 && fetchedAt !== null && Date.parse(decidedAt) > Date.parse(fetchedAt)
    : doneAt === null || askedAt <= doneAt)

/**
 * For a record that a computer published at `publishedAt`, by its own clock: the moment up to which it contains this phone's
 * decisions. Later ones are missing in it, even if it arrives long after the computer has carried them out.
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
  | (WhyNotDone & {
      readonly ok: false
      /** The computer was asked and has not answered: it may have done it. */
      readonly isUnconfirmed?: boolean
    })

interface NewDecision<Operation extends OfflineOperation> {
  readonly environmentId: string
  readonly op: Operation
  readonly payload: OperationInput<Operation>
  /** The computer carries out each id only once. */
  readonly id?: string
  /** What the decision is about, as the screen calls it. If it comes to nothing, the lawyer is told with these words. */
  readonly title?: string | undefined
  /**
   * The name in `keptValues` of what the lawyer chose for it, such as the options on a card. That is deleted once the
   * computer has carried out the decision, and not before.
   */
  readonly chosen?: string | undefined
  /** False for what only a connected computer can do. */
  readonly mayWait?: boolean
  /**
   * True if the caller keeps the decision on the disk until there is an answer, as a form keeps its text. Stored here too, it
   * would go out by itself after a sudden end of the app, and still stand in the form.
   */
  readonly isKept?: boolean
  /**
   * Called once the decision is on the disk, and before any screen shows it. Drawing it earlier would delay the write, and
   * the lawyer could see something as done that a sudden end of the app undoes.
   */
  readonly onKept?: (() => void) | undefined
}

saveBeforeEnd(offlineCommandOutbox.flush)

/** Asks the computer, or queues the command if the computer cannot be reached. The reply to a queued command is null. */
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
    // A held command is on the disk already. It can wait there even if the computer has no mailbox.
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
  keepListed(asked)
  try {
    const reply = await askOrLeave(command, decision, () => remember(asked))
    if (reply === null) forget(id)
    else {
      followUntilListed({ ...asked, reply, doneAt: nextMoment() })
      forgetChosen(command)
    }
    return { ok: true, reply }
  } catch (error) {
    forget(id)
    askForDates(command)
    return { ok: false, ...whyNotDone(error), isUnconfirmed: !isRefusal(error) }
  }
}

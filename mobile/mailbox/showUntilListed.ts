import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import { askUnlessJustAnswered } from "../connection/cachedQuery"
import { nextMoment } from "../connection/moments"
import { keptValues } from "../kept/keptValues"
import { forgetAddedDate, keepAddedDate } from "./addedDates"
import { isApproval, isConnected } from "./commands/callComputer"
import { subscribeAnsweredCommands, subscribeDoneCommands } from "./commands/offlineCommands"
import { operationOf, type OperationReply } from "./commands/operation"
import type { OfflineCommand } from "./commands/queuedCommand"
import type { Decision } from "./decision"
import { isListedIn, tickedIdOf } from "./records/listedDates"
import { datesOf, workbenchOf } from "./records/workbenchAnswers"
import { areOfOneItem, keepListed } from "./ticksTakenBack"

/** How many carried-out decisions are kept, because the computer's next answer may not contain them yet. */
const MOST_DONE = 200

/** Decisions that a connected computer is being asked to carry out, and decisions that have been carried out. */
export const inHandAtom = Atom.make<ReadonlyArray<Decision>>([]).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:decisions-in-hand")
)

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
  const earlierTicks = appAtomRegistry
    .get(inHandAtom)
    .filter((each) => each.id !== id && areOfOneItem(each, done))
  earlierTicks.forEach((each) => forget(each.id))
  // Without the id that the computer gave to a new date, the phone could not tell that it is listed under another title, and the
  // date would stand there twice.
  const isUnlisted = tickedIdOf(done) !== null || (op.startsWith("workbench.") && reply !== undefined)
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
  const stop = appAtomRegistry.subscribe(workbench, ({ askedAt, fetchedAt }) => {
    if (!isFirst || askedAt <= doneAt) return
    if (isListedIn(datesOf(environmentId), done)) end(askedAt - 1)
    // The next start may find only this answer, and would take the new hearing for one that the computer has dropped.
    else if (fetchedAt !== null) keepAddedDate({ ...done, decidedAt: fetchedAt })
  })
  const giveUp = () => {
    if (isFromMailbox) return end(doneAt)
    // The computer may have listed the decision only after its last answer, and be away since.
    end(nextMoment())
    askForDates(done)
  }
  const timer = setTimeout(giveUp, isFromMailbox ? LONGEST_UNLISTED_FROM_MAILBOX_MS : LONGEST_UNLISTED_MS)
}

const forgetChosen = ({ chosen }: Pick<OfflineCommand, "chosen">) => {
  if (chosen !== undefined) keptValues.forget(chosen)
}

/**
 * Shows a decision on every screen from the moment its computer is asked until the computer lists it. `ask` calls `showAsked`
 * right before it asks the computer, and resolves with the reply. If the decision waits for the computer, it resolves with null.
 */
export const showUntilListed = async <Reply>(
  command: OfflineCommand,
  ask: (showAsked: () => void) => Promise<Reply | null>
): Promise<Reply | null> => {
  const { environmentId, id } = command
  const decidedAt = new Date().toISOString()
  const asked = { ...operationOf(command), environmentId, id, decidedAt, isQueued: false, doneAt: null }
  keepListed(asked)
  try {
    const reply = await ask(() => remember(asked))
    if (reply === null) forget(id)
    else {
      followUntilListed({ ...asked, reply, doneAt: nextMoment() })
      forgetChosen(command)
    }
    return reply
  } catch (error) {
    forget(id)
    askForDates(command)
    throw error
  }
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

subscribeAnsweredCommands((command, refusal) => {
  if (refusal === null) forgetChosen(command)
  else {
    forget(command.id)
    forgetAddedDate(command)
  }
  // A command that the computer took from its mailbox may have been carried out only now.
  if (refusal !== null || command.state === "taken") askForDates(command)
})

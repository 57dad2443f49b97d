import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { whyAway } from "../connection/away"
import { uuidv4 } from "../persistence/identifiers"
import { UserFacingError } from "../theme/text/errorTexts"
import { callComputer, isConnected, isRefusal, whyNotDone, type WhyNotDone } from "./commands/callComputer"
import { offlineCommandOutbox, offlineCommandsAtom } from "./commands/offlineCommands"
import type { OperationInput, OperationReply } from "./commands/operation"
import type { OfflineCommand, OfflineOperation } from "./commands/queuedCommand"
import { takesCommandsAsleepAtom } from "./commands/sleepingComputers"
import { showUntilListed } from "./showUntilListed"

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
  try {
    const reply = await showUntilListed(command, (showAsked) => askOrLeave(command, decision, showAsked))
    return { ok: true, reply }
  } catch (error) {
    return { ok: false, ...whyNotDone(error), isUnconfirmed: !isRefusal(error) }
  }
}

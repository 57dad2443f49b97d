import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import type { Known } from "../connection/cachedQuery"
import { CLOCKS_DIFFER_MS, nextMoment } from "../connection/moments"
import { addedDatesAtom } from "./addedDates"
import { offlineCommandsAtom } from "./commands/offlineCommands"
import { operationOf } from "./commands/operation"
import type { Decision } from "./decision"
import { inHandAtom } from "./showUntilListed"

// Every screen shows a decision at once, even if the computer that will carry it out is asleep. The decision is laid over the
// computer's answers until one arrives that the phone asked for after the computer had carried it out, and that shows it.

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

/**
 * Whether an answer does not show the decision yet: it was asked for too early, or the computer does not list the decision so far.
 * Where both are from before this start, the clock tells.
 */
export const isAheadOf = (
  { decidedAt, doneAt, isUnlisted = false }: Decision,
  { askedAt, fetchedAt }: Pick<Known<unknown>, "askedAt" | "fetchedAt">
): boolean =>
  isUnlisted ||
  (doneAt === 0
    ? askedAt === 0 && fetchedAt !== null && Date.parse(decidedAt) >= Date.parse(fetchedAt)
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

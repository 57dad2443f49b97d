import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { askAgain, type Known } from "../../connection/cachedQuery"
import { decisionsAtom, isAheadOf } from "../../mailbox/decisions"
import { assistantOf } from "../../mailbox/records/assistantAnswers"
import { toldApart } from "./toldApart"
import { type ShownAssistant, withDecisions } from "./withDecisions"
import { withWokenCards } from "./wokenCards"

/** How far the computer's clock is ahead of the phone's. Zero while that is unknown. */
const aheadMsOf = ({ answer, fetchedAt }: Known<VeskoraAssistantSnapshot>): number =>
  Date.parse(answer?.generatedAt ?? "") - Date.parse(fetchedAt ?? "") || 0

/** The last answer of a computer's steward, with the lawyer's later decisions applied to it. */
export const assistantAtom = Atom.family((environmentId: string) => {
  const cell = assistantOf(EnvironmentId.make(environmentId))
  const read = (get: Atom.AtomContext): Known<ShownAssistant> => {
    const known = get(cell)
    const before = Option.getOrNull(get.self<Known<ShownAssistant>>())
    if (known.answer === null) return { ...known, answer: null }
    const open = get(decisionsAtom(environmentId)).filter((decision) => isAheadOf(decision, known))
    const shown = withDecisions(toldApart(known.answer), open, aheadMsOf(known))
    const snapshot = withWokenCards(get, shown.snapshot)
    // Most answers bring a new date and nothing else: what is drawn stays the same.
    return { ...known, answer: reuseUnchanged(before?.answer, { ...shown, snapshot }) }
  }
  return Atom.readable(read, (refresh) => refresh(cell)).pipe(
    Atom.withLabel(`mobile:assistant:${environmentId}`)
  )
})

/** Asks the steward anew, and resolves once it has answered or cannot. */
export const refreshAssistant = (environmentId: string): Promise<void> =>
  askAgain([assistantAtom(environmentId)])

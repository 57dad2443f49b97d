import { reuseUnchanged } from "@quarnix/client-runtime/state/reuseUnchanged"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import { assistantAtom } from "./assistantAtom"
import { assistantComputersAtom } from "./assistantComputers"

/** One of the lawyer's stewards: each computer has its own. */
export interface Steward {
  readonly environmentId: string
  /** The computer's name. */
  readonly label: string
  /** How many cards wait for the lawyer there. */
  readonly waiting: number
  /** True while the steward's computer can't be reached. Its last answer can still be read. */
  readonly isAway: boolean
}

/** All stewards that can be reached or have answered before, in the order in which the app lists their computers. */
export const stewardsAtom = Atom.make((get): ReadonlyArray<Steward> => {
  const before = Option.getOrNull(get.self<ReadonlyArray<Steward>>())
  const stewards = get(assistantComputersAtom).flatMap(({ canFetch, environmentId, isComing, label }) => {
    const { answer } = get(assistantAtom(environmentId))
    if (answer === null && !canFetch) return []
    const waiting = answer?.snapshot.waitingCount ?? 0
    return [{ environmentId, label, waiting, isAway: !canFetch && !isComing }]
  })
  return reuseUnchanged(before, stewards)
}).pipe(Atom.withLabel("mobile:stewards"))

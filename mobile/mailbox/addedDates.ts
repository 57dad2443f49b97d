import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { keptValues, waitingName } from "../kept/keptValues"
import type { Decision } from "./decisions"

// A hearing that a computer has entered for the phone comes back with its next answer. If the app ends before that, the next
// start would know nothing of it, and in a courthouse without network nothing else does.

const AddedDates = Schema.Array(
  Schema.Struct({
    id: Schema.String,
    op: Schema.Literals(["workbench.createEvent", "workbench.createTask"]),
    payload: Schema.Unknown,
    /** In ISO 8601. */
    decidedAt: Schema.String
  })
)
const areAddedDates = Schema.is(AddedDates)
const NONE: typeof AddedDates.Type = []

/** More are not entered between two answers. */
const MOST_KEPT = 20

const nameOf = (environmentId: string) => waitingName(environmentId, "added-dates")

const addedDates = (environmentId: string) => keptValues.get(nameOf(environmentId), areAddedDates) ?? NONE

export const keepAddedDate = ({ decidedAt, environmentId, id, op, payload }: Decision): void => {
  if (op !== "workbench.createEvent" && op !== "workbench.createTask") return
  const others = addedDates(environmentId).filter((each) => each.id !== id)
  keptValues.keep(nameOf(environmentId), [...others, { id, op, payload, decidedAt }].slice(-MOST_KEPT))
}

/** The computer has refused to enter it. */
export const forgetAddedDate = ({ environmentId, id }: Pick<Decision, "environmentId" | "id">): void => {
  const kept = addedDates(environmentId)
  const others = kept.filter((each) => each.id !== id)
  if (others.length < kept.length) keptValues.keep(nameOf(environmentId), others)
}

/** What a start finds of that, and what was entered since. */
export const addedDatesAtom = Atom.family((environmentId: string) =>
  Atom.make((get) => {
    get.addFinalizer(keptValues.subscribe(() => get.refreshSelf()))
    return addedDates(environmentId)
  }).pipe(Atom.withLabel(`mobile:added-dates:${environmentId}`))
)

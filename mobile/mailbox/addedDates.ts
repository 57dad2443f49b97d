import * as Atom from "effect/reactivity/Atom"
import * as Schema from "effect/Schema"
import { keptValues, waitingName } from "../kept/keptValues"
import type { Decision } from "./decision"

// When a computer has entered a hearing for the phone, its next answer contains it. If the app ends before that answer, the
// next start knows the hearing only from here: a courthouse may have no network.

const AddedDates = Schema.Array(
  Schema.Struct({
    id: Schema.String,
    op: Schema.Literals(["workbench.createEvent", "workbench.createTask"]),
    payload: Schema.Unknown,
    /** When the lawyer entered the date or, if that was later, when its computer last answered without it. In ISO 8601. */
    decidedAt: Schema.String
  })
)
const areAddedDates = Schema.is(AddedDates)
const NONE: typeof AddedDates.Type = []

/** Nobody enters more than this between two answers of a computer. */
const MOST_KEPT = 20

const nameOf = (environmentId: string) => waitingName(environmentId, "added-dates")

const addedDates = (environmentId: string) => keptValues.get(nameOf(environmentId), areAddedDates) ?? NONE

export const keepAddedDate = ({ decidedAt, environmentId, id, op, payload }: Decision): void => {
  if (op !== "workbench.createEvent" && op !== "workbench.createTask") return
  const others = addedDates(environmentId).filter((each) => each.id !== id)
  keptValues.keep(nameOf(environmentId), [...others, { id, op, payload, decidedAt }].slice(-MOST_KEPT))
}

/** Forgets a date that the computer has refused to enter. */
export const forgetAddedDate = ({ environmentId, id }: Pick<Decision, "environmentId" | "id">): void => {
  const kept = addedDates(environmentId)
  const others = kept.filter((each) => each.id !== id)
  if (others.length < kept.length) keptValues.keep(nameOf(environmentId), others)
}

/** The last dates and to-dos that the computer has entered for this phone, also before this start. */
export const addedDatesAtom = Atom.family((environmentId: string) =>
  Atom.make((get) => {
    get.addFinalizer(keptValues.subscribe(() => get.refreshSelf()))
    return addedDates(environmentId)
  }).pipe(Atom.withLabel(`mobile:added-dates:${environmentId}`))
)

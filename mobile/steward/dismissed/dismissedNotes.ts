import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import * as Schema from "effect/Schema"
import { keptValues, waitingName } from "../../kept/keptValues"
import { useKeptState } from "../../kept/useKeptState"
import { newCommandId } from "../data/assistantCommands"

// A dictated note that was dismissed is found nowhere again. So the dismissal is written down first, and the computer
// hears of it a moment later: until then it can be taken back.

/** How long a dismissal can be undone. */
export const TAKE_BACK_MS = 5000

const DismissedNote = Schema.Struct({
  id: Schema.String,
  version: Schema.Finite,
  /** When the note was dismissed, in milliseconds since the epoch, by the phone's clock. */
  dismissedAt: Schema.Finite,
  commandId: Schema.String
})
export type DismissedNote = typeof DismissedNote.Type

const areDismissedNotes = Schema.is(Schema.Array(DismissedNote))
const NONE: ReadonlyArray<DismissedNote> = []

type Card = Pick<VeskoraAssistantCard, "id" | "version">

const nameOf = (environmentId: string) => waitingName(environmentId, "dismissed-notes")

/** The dismissals that the computer does not know of yet. */
export const dismissedNotes = (environmentId: string): ReadonlyArray<DismissedNote> =>
  keptValues.get(nameOf(environmentId), areDismissedNotes) ?? NONE

/** Forgets a dismissal: the lawyer has taken it back, or the computer has accepted or refused it. */
export const takeBackNote = (environmentId: string, { id }: Card): void => {
  const others = dismissedNotes(environmentId).filter((note) => note.id !== id)
  if (others.length === 0) keptValues.forget(nameOf(environmentId))
  else keptValues.keep(nameOf(environmentId), others)
}

export const dismissNote = (environmentId: string, { id, version }: Card): void => {
  const others = dismissedNotes(environmentId).filter((note) => note.id !== id)
  keptValues.keep(nameOf(environmentId), [
    ...others,
    { id, version, dismissedAt: Date.now(), commandId: newCommandId() }
  ])
}

export const useIsDismissed = (environmentId: string, { id, version }: Card): boolean => {
  const [notes] = useKeptState(nameOf(environmentId), areDismissedNotes, NONE)
  return notes.some((note) => note.id === id && note.version === version)
}

import * as Predicate from "effect/Predicate"
import type { QueuedOfflineCommand } from "./commandOutbox"

/** The command as if it were decided now. */
export const renewCommand = (
  { givenUp, isForgotten: _, isPosted: __, isTaken: ___, ...command }: QueuedOfflineCommand,
  { makeId, now }: { readonly makeId: () => string; readonly now: number }
): QueuedOfflineCommand => {
  const createdAt = new Date(now).toISOString()
  const again = { ...command, createdAt, attempts: 0, nextAttemptAt: createdAt }
  if (givenUp === undefined) return again
  const envelopeId = makeId().toLowerCase()
  // What never got there may have done so after all, and must not be done twice.
  if (givenUp === null) return { ...again, envelopeId }
  // Under the same id, a computer would answer with the same refusal.
  const id = makeId()
  const { payload } = command
  const isNamed = Predicate.hasProperty(payload, "commandId")
  return { ...again, envelopeId, id, payload: isNamed ? { ...payload, commandId: id } : payload }
}

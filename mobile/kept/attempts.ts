import * as Schema from "effect/Schema"
import { keptName } from "./keptStore"
import { keptValues } from "./keptValues"

// A computer carries out each id only once. So a command that is sent again, because its answer was lost with the connection or
// with the app, has to keep its id.

const isAttempt = Schema.is(
  Schema.Struct({ text: Schema.String, id: Schema.String, at: Schema.optionalKey(Schema.Finite) })
)

const nameOf = (name: string) => keptName(name, "attempt")

/**
 * The id under which this content goes out. Changed content gets a new one: a computer that has taken the first would
 * ignore the second. So does the same content after `longestMs`, where it may well be meant twice.
 */
export const beginAttempt = async (
  name: string,
  text: string,
  { longestMs = Infinity, makeId }: { readonly longestMs?: number; readonly makeId: () => string }
): Promise<string> => {
  const last = keptValues.get(nameOf(name), isAttempt)
  const at = Date.now()
  if (last?.text === text && at - (last.at ?? at) < longestMs) return last.id
  const id = makeId()
  keptValues.keep(nameOf(name), { text, id, at })
  // The app may end before the answer is there, and what was written can then be sent again.
  await keptValues.flush().catch(() => undefined)
  return id
}

/** Whether this content went out last under the name, and nobody knows yet what came of it. */
export const isAttempted = (name: string, text: string): boolean =>
  keptValues.get(nameOf(name), isAttempt)?.text === text

/** To be called once the outcome is known. The same content then gets a new id. */
export const endAttempt = (name: string): void => keptValues.forget(nameOf(name))

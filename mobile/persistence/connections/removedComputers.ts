import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { MobileSecureStorage } from "../MobileSecureStorage"

// All that the phone has of a computer is deleted when the lawyer removes it, and once more at the next start, in case the app
// ended in between. For this, the phone notes which computers were removed. A computer that is only missing from the list, for
// instance because the list was damaged, has papers that must stay.

const KEY = "veskora.computers.removed"

/** Stands for all computers that are not in the list. They were another account's, which had the phone before. */
const UNLISTED = "unlisted"

const Stored = Schema.fromJsonString(Schema.Union([Schema.Literal(UNLISTED), Schema.Array(Schema.String)]))

const read = Effect.gen(function* () {
  const text = yield* (yield* MobileSecureStorage).getItem(KEY)
  return Option.getOrElse(Schema.decodeUnknownOption(Stored)(text), (): ReadonlyArray<string> => [])
})

const write = Effect.fnUntraced(function* (removed: typeof Stored.Type) {
  yield* (yield* MobileSecureStorage).setItem(KEY, JSON.stringify(removed))
})

/** Is called before the computer leaves the list. */
export const noteRemoved = Effect.fnUntraced(function* (environmentId: string) {
  const removed = yield* read
  if (removed !== UNLISTED) yield* write([...new Set([...removed, environmentId])])
})

/**
 * Is called before a paired computer comes into the list. What the lawyer saves of it from then on must stay, even if the list is
 * lost.
 */
export const notePaired = Effect.fnUntraced(function* (environmentId: string) {
  const removed = yield* read
  if (removed === UNLISTED || !removed.includes(environmentId)) return
  yield* write(removed.filter((each) => each !== environmentId))
})

/** Notes that the phone now belongs to another account, whose computers are yet to come into the list. */
export const noteAllRemoved = write(UNLISTED)

/** Gives a function that says of a computer that is not in the list whether somebody has removed it. */
export const readRemoved = Effect.map(
  read,
  (removed) => (environmentId: string) => removed === UNLISTED || removed.includes(environmentId)
)

/** Is called once nothing is left of the removed computers. */
export const forgetRemoved = Effect.flatMap(MobileSecureStorage, ({ removeItem }) => removeItem(KEY))

import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { MobileSecureStorage } from "../MobileSecureStorage"

// All that the phone has of a computer is deleted when the lawyer removes it, and once more at the next start, in case the app
// ended in between. For this, the phone notes which computers were removed. A computer that is only missing from the list, for
// instance because the list was damaged, has papers that must stay.

const KEY = "veskora.computers.removed"

const Stored = Schema.fromJsonString(Schema.Array(Schema.String))

const read = Effect.gen(function* () {
  const text = yield* (yield* MobileSecureStorage).getItem(KEY)
  return Option.getOrElse(Schema.decodeUnknownOption(Stored)(text), (): ReadonlyArray<string> => [])
})

const write = Effect.fnUntraced(function* (removed: ReadonlyArray<string>) {
  yield* (yield* MobileSecureStorage).setItem(KEY, JSON.stringify(removed))
})

/** Is called before the computers leave the list. */
export const noteRemoved = Effect.fnUntraced(function* (...environmentIds: ReadonlyArray<string>) {
  yield* write([...new Set([...(yield* read), ...environmentIds])])
})

/**
 * Is called before a paired computer comes into the list. What the lawyer saves of it from then on must stay, even if the list is
 * lost.
 */
export const notePaired = Effect.fnUntraced(function* (environmentId: string) {
  const removed = yield* read
  if (removed.includes(environmentId)) yield* write(removed.filter((each) => each !== environmentId))
})

/** Gives a function that says of a computer that is not in the list whether somebody has removed it. */
export const readRemoved = Effect.map(
  read,
  (removed) => (environmentId: string) => removed.includes(environmentId)
)

/** Is called once nothing is left of the removed computers. */
export const forgetRemoved = Effect.flatMap(MobileSecureStorage, ({ removeItem }) => removeItem(KEY))

import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"

class MobileStorageDecodeError extends Schema.TaggedError<MobileStorageDecodeError>()(
  "MobileStorageDecodeError",
  { key: Schema.String, cause: Schema.Defect() }
) {
  override get message() {
    return `Failed to decode mobile storage value for key ${this.key}.`
  }
}

class MobileStorageEncodeError extends Schema.TaggedError<MobileStorageEncodeError>()(
  "MobileStorageEncodeError",
  { key: Schema.String, cause: Schema.Defect() }
) {
  override get message() {
    return `Failed to encode mobile storage value for key ${this.key}.`
  }
}

/**
 * Reads a stored text as JSON. Null for what is absent, blank or no JSON. A bad text stays where it is until the key is next
 * written.
 */
export const parseStoredJson = (key: string, text: string | null): Effect.Effect<unknown> => {
  if (text === null || text.trim() === "") return Effect.succeed(null)
  return Effect.try({
    try: () => JSON.parse(text) as unknown,
    // The parser's message quotes the text.
    catch: () => new MobileStorageDecodeError({ key, cause: null })
  }).pipe(
    Effect.catch((error) =>
      Effect.as(logWarningOf({ key })("[mobile-storage] ignored invalid JSON")(error), null)
    )
  )
}

export const toStoredJson = (key: string, value: unknown) =>
  Effect.try({
    try: () => JSON.stringify(value),
    catch: (cause) => new MobileStorageEncodeError({ key, cause })
  })

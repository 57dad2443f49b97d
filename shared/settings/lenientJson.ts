import type * as Exit from "effect/Exit"
import * as Schema from "effect/Schema"
import * as SchemaTransformation from "effect/SchemaTransformation"

// Settings are files that people also write by hand.

const TEXT = /"[^"\\]*(?:\\[\s\S][^"\\]*)*"/.source

/** Matches texts as well as comments, so that the "//" of an address in a text is not taken for a comment. */
const COMMENT = new RegExp(`(${TEXT})|/\\*[\\s\\S]*?\\*/|//[^\\r\\n]*`, "g")
const TRAILING_COMMA = new RegExp(`(${TEXT})|,(?=\\s*[}\\]])`, "g")

const standardJson = (text: string): string => text.replace(COMMENT, "$1").replace(TRAILING_COMMA, "$1")

/** Reads JSON with comments and trailing commas, and writes none of either. */
export const fromLenientJson = <S extends Schema.Constraint>(schema: S) =>
  Schema.String.pipe(
    Schema.decodeTo(
      Schema.fromJsonString(schema),
      SchemaTransformation.transform({ decode: standardJson, encode: (text) => text })
    )
  )

/** Writes JSON for people to read. */
export const fromJsonStringPretty = <S extends Schema.Constraint>(schema: S) =>
  Schema.fromJsonString(schema, { space: 2 })

/** Decodes JSON for callers that tell what was wrong with the text: see `formatSchemaError`. */
export const decodeJsonResult = <A, I>(
  schema: Schema.Codec<A, I>
): ((text: string) => Exit.Exit<A, Schema.SchemaError>) =>
  Schema.decodeUnknownExit(Schema.fromJsonString(schema), { errors: "all" })

/** Finds the first JSON object in a text such as an agent's reply. If it has no end, gives the rest of the text. */
export const extractJsonObject = (text: string): string => {
  const trimmed = text.trim()
  const start = trimmed.indexOf("{")
  if (start === -1) return trimmed
  let depth = 0
  for (const { 0: token, index } of trimmed.slice(start).matchAll(new RegExp(`${TEXT}|"|[{}]`, "g"))) {
    // The text that begins here never ends, and neither does the object.
    if (token === '"') break
    if (token === "{") depth += 1
    if (token === "}") depth -= 1
    if (depth === 0) return trimmed.slice(start, start + index + 1)
  }
  return trimmed.slice(start)
}

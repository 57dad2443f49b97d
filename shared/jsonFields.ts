// Reads JSON whose form is not certain: an agent's words, a stored choice, another service's answer. The first picture of
// the app needs this file, so it must not import anything large.

export type JsonObject = Readonly<Record<string, unknown>>

/** A list is not an object here. */
export const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === "object" && value !== null && !Array.isArray(value)

const NO_FIELDS: JsonObject = {}

/** The object itself, or always the same empty one. */
export const fieldsOf = (value: unknown): JsonObject => (isJsonObject(value) ? value : NO_FIELDS)

/** A text that says something: blanks alone don't. */
export const isFilled = (value: unknown): value is string => typeof value === "string" && value.trim() !== ""

/** What a text says, without the blanks around it. */
export const trimmed = (value: unknown): string | undefined => (isFilled(value) ? value.trim() : undefined)

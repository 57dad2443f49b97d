// How to read what is JSON and may still be anything: an agent's words, a stored choice, another service's answer. The
// first picture of the app is read with it too, so that nothing larger may be needed here.

export type JsonObject = Readonly<Record<string, unknown>>

/** A list is none. */
export const isJsonObject = (value: unknown): value is JsonObject =>
  typeof value === "object" && value !== null && !Array.isArray(value)

const NO_FIELDS: JsonObject = {}

/** The object itself, or always the same empty one. */
export const fieldsOf = (value: unknown): JsonObject => (isJsonObject(value) ? value : NO_FIELDS)

/** A text that says something: blanks alone don't. */
export const isFilled = (value: unknown): value is string => typeof value === "string" && value.trim() !== ""

/** What a text says, without the blanks around it. */
export const trimmed = (value: unknown): string | undefined => (isFilled(value) ? value.trim() : undefined)

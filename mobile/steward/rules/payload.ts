import { type JsonObject, record } from "../../markdown/blocks/fields"

// What a card holds depends on its kind, and a steward may leave any of it out.

export type { JsonObject }

export const fieldsOf = (value: unknown): JsonObject => record(value) ?? {}

/** The first that says something. */
export const textOf = (...values: ReadonlyArray<unknown>): string => {
  for (const value of values) {
    const text = typeof value === "string" ? value.trim() : ""
    if (text !== "") return text
  }
  return ""
}

export const entriesOf = (value: unknown): ReadonlyArray<JsonObject> =>
  Array.isArray(value) ? value.map(fieldsOf) : []

export const textsOf = (value: unknown): ReadonlyArray<string> =>
  Array.isArray(value) ? value.map((entry) => textOf(entry)).filter((text) => text !== "") : []

export const numberOf = (value: unknown): number | null =>
  typeof value === "number" && Number.isFinite(value) ? value : null

/** Those that say something, in one line. */
export const joined = (parts: ReadonlyArray<string | null | undefined>, separator = " · "): string =>
  parts.filter(Boolean).join(separator)

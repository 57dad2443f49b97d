import { fieldsOf, type JsonObject, trimmed } from "@quarnix/shared/jsonFields"

// What a card holds depends on its kind, and a steward may leave any of it out.

/** The first that says something. */
export const textOf = (...values: ReadonlyArray<unknown>): string => {
  for (const value of values) {
    const text = trimmed(value)
    if (text !== undefined) return text
  }
  return ""
}

export const entriesOf = (value: unknown): ReadonlyArray<JsonObject> =>
  Array.isArray(value) ? value.map(fieldsOf) : []

export const textsOf = (value: unknown): ReadonlyArray<string> =>
  Array.isArray(value) ? value.flatMap((entry) => trimmed(entry) ?? []) : []

export const numberOf = (value: unknown): number | null =>
  typeof value === "number" && Number.isFinite(value) ? value : null

/** Those that say something, in one line. */
export const joined = (parts: ReadonlyArray<string | null | undefined>, separator = " · "): string =>
  parts.filter(Boolean).join(separator)

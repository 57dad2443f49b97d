import * as Predicate from "effect/Predicate"

// Payloads are free-form: whoever reads one checks each field, and takes what is malformed for absent.

export type Fields = { readonly [key: PropertyKey]: unknown }

const NO_FIELDS: Fields = {}

export const isFields = (value: unknown): value is Fields => Predicate.isObject(value)

/** The record itself, or an empty one. */
export const fieldsOf = (value: unknown): Fields => (isFields(value) ? value : NO_FIELDS)

export const isFilled = (value: unknown): value is string => typeof value === "string" && value.trim() !== ""

export const trimmed = (value: unknown): string | undefined => (isFilled(value) ? value.trim() : undefined)

/** A text on one line. */
export const collapsed = (text: string): string => text.replace(/\s+/g, " ").trim()

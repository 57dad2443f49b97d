import * as Struct from "effect/Struct"

type JsonRecord = Readonly<Record<string, unknown>>

const isRecord = (value: unknown): value is JsonRecord => typeof value === "object" && value !== null

/** What an entry goes by in its list; its place when it has no name. */
const nameOf = (entry: unknown, index: number): unknown =>
  isRecord(entry) ? (entry["id"] ?? entry["turnId"] ?? index) : index

/**
 * The next record, made of the previous one's objects wherever both say the same, down to the previous record itself.
 * So a computer may send again what the phone holds, and only what changed is drawn again. For records as they come
 * out of JSON.
 */
export const reuseUnchanged = <A>(previous: unknown, next: A): A => {
  if (Object.is(previous, next) || !isRecord(previous) || !isRecord(next)) return next
  if (Array.isArray(previous) !== Array.isArray(next)) return next
  if (Array.isArray(previous) && Array.isArray(next)) {
    const held = new Map(previous.map((entry, index) => [nameOf(entry, index), entry]))
    const entries = next.map((entry, index) => reuseUnchanged(held.get(nameOf(entry, index)), entry))
    const same =
      entries.length === previous.length && entries.every((entry, index) => Object.is(entry, previous[index]))
    return (same ? previous : entries) as A
  }
  const fields = Object.entries(next).map(
    ([key, value]) => [key, reuseUnchanged(previous[key], value)] as const
  )
  const same =
    fields.length === Object.keys(previous).length &&
    fields.every(([key, value]) => key in previous && Object.is(value, previous[key]))
  return (same ? previous : Object.fromEntries(fields)) as A
}

/** The record with these fields, or the record itself where they say nothing new. */
export const withFields = <A extends object>(record: A, fields: Partial<A>): A =>
  Struct.keys(fields).every((key) => Object.is(record[key], fields[key])) ? record : { ...record, ...fields }

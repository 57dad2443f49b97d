import * as Struct from "effect/Struct"

type JsonRecord = Readonly<Record<string, unknown>>

const isRecord = (value: unknown): value is JsonRecord => typeof value === "object" && value !== null

/** What an entry is recognised by in the next list: its id, or its place if it has none. */
const nameOf = (entry: unknown, index: number): unknown =>
  isRecord(entry) ? (entry["id"] ?? entry["turnId"] ?? index) : index

/** Most lists come back as they were, perhaps with one more at their end: then each entry is found at its place. */
const reusedList = (previous: ReadonlyArray<unknown>, next: ReadonlyArray<unknown>) => {
  let byName: ReadonlyMap<unknown, unknown> | undefined
  const heldFor = (entry: unknown, index: number): unknown => {
    const name = nameOf(entry, index)
    const held = previous[index]
    if (index < previous.length && nameOf(held, index) === name) return held
    byName ??= new Map(previous.map((each, place) => [nameOf(each, place), each]))
    return byName.get(name)
  }
  const entries = next.map((entry, index) => reuseUnchanged(heldFor(entry, index), entry))
  const same =
    entries.length === previous.length && entries.every((entry, index) => Object.is(entry, previous[index]))
  return same ? previous : entries
}

const reusedRecord = (previous: JsonRecord, next: JsonRecord): JsonRecord => {
  const names = Object.keys(next)
  let same = names.length === Object.keys(previous).length
  // Nothing is built anew for a record that says what it said before, and that is nearly all of them.
  let reused: Record<string, unknown> | undefined
  for (const name of names) {
    const held = previous[name]
    const value = next[name]
    const kept = reuseUnchanged(held, value)
    if (!Object.is(kept, held) || (held === undefined && !(name in previous))) same = false
    if (!Object.is(kept, value)) (reused ??= { ...next })[name] = kept
  }
  return same ? previous : (reused ?? next)
}

/**
 * Gives the next record, with the previous one's objects wherever both are equal, or the previous record itself if nothing
 * has changed. So a computer can send again what the phone already holds, and only what changed is drawn again. For
 * records that come out of JSON.
 */
export const reuseUnchanged = <A>(previous: unknown, next: A): A => {
  if (Object.is(previous, next) || !isRecord(previous) || !isRecord(next)) return next
  if (Array.isArray(previous) !== Array.isArray(next)) return next
  const reused =
    Array.isArray(previous) && Array.isArray(next) ? reusedList(previous, next) : reusedRecord(previous, next)
  return reused as A
}

/** The record with these fields, or the record itself where they say nothing new. */
export const withFields = <A extends object>(record: A, fields: Partial<A>): A =>
  Struct.keys(fields).every((key) => Object.is(record[key], fields[key])) ? record : { ...record, ...fields }

import { changedPlaces, placesOf } from "../places.ts"

export interface ShellRecord {
  readonly id: string
  readonly projectId?: string
}

/** The records of one computer, for readers of the whole list and of a single one. */
export interface RecordIndex<A extends ShellRecord, B> {
  readonly records: ReadonlyArray<A>
  /** The same records with the id of their computer, as lists across computers hold them. */
  readonly scoped: ReadonlyArray<B>
  readonly get: (id: string) => B | undefined
  /** The records as they were when one last came, went, moved or changed its case. */
  readonly order: ReadonlyArray<A>
}

const EMPTY: RecordIndex<never, never> = Object.freeze({
  records: [],
  scoped: [],
  get: () => undefined,
  order: []
})

/**
 * Stands outside of `indexRecords` on purpose. A function keeps all that any function of its scope uses, for as long as it lives:
 * an index would keep the one before it, that one the next, and so on, for every change of a day.
 */
const findIn =
  <B>(scoped: ReadonlyArray<B>, places: ReadonlyMap<string, number>) =>
  (id: string): B | undefined => {
    const place = places.get(id)
    return place === undefined ? undefined : scoped[place]
  }

/** Made from the index before it, so that one changed record costs little more among thousands than among a few. */
export const indexRecords = <A extends ShellRecord, B>(
  records: ReadonlyArray<A>,
  scope: (record: A) => B,
  before: RecordIndex<A, B> = EMPTY
): RecordIndex<A, B> => {
  const changed = changedPlaces(before.records, records)
  if (changed.length === 0 && records.length === before.records.length) return before
  const scoped = before.scoped.slice(0, records.length)
  for (const place of changed) scoped[place] = scope(records[place]!)
  const places = placesOf(records)
  const isInOrder =
    places === placesOf(before.records) &&
    changed.every((place) => records[place]?.projectId === before.records[place]?.projectId)
  return { records, scoped, get: findIn(scoped, places), order: isInOrder ? before.order : records }
}

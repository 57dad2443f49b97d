// A computer's list holds thousands of records, and an agent changes one of them many times a minute. These functions find
// and replace one record without a search through the others.

type Records = ReadonlyArray<{ readonly id: string }>

const known = new WeakMap<Records, ReadonlyMap<string, number>>()

/** Where each record stands. Lists that `replaced` made of one another share the map. */
export const placesOf = (list: Records): ReadonlyMap<string, number> => {
  let places = known.get(list)
  if (places === undefined) known.set(list, (places = new Map(list.map(({ id }, place) => [id, place]))))
  return places
}

/** The record of this id. */
export const recordIn = <A extends { readonly id: string }>(
  list: ReadonlyArray<A>,
  id: string | undefined
): A | undefined => {
  const place = id === undefined ? undefined : placesOf(list).get(id)
  return place === undefined ? undefined : list[place]
}

/** The list with another record of the same id at this place. */
export const replaced = <A extends { readonly id: string }>(
  list: ReadonlyArray<A>,
  place: number,
  record: A
): ReadonlyArray<A> => {
  const next = [...list]
  next[place] = record
  known.set(next, placesOf(list))
  return next
}

/** Where a list holds another object than before. */
export const changedPlaces = (
  before: ReadonlyArray<unknown>,
  after: ReadonlyArray<unknown>
): ReadonlyArray<number> => {
  const places: Array<number> = []
  for (let place = 0; place < after.length; place++) {
    if (after[place] !== before[place]) places.push(place)
  }
  return places
}

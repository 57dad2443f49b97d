// The user's own order is kept as a key of each row: a fraction in base 26 without its point, in which "a" is 0. Between any
// two keys there is room for another, such as "bn" between "b" and "c", so that a move changes one row. Keys of all computers
// are compared with each other.

const DIGITS = "abcdefghijklmnopqrstuvwxyz"
const BASE = DIGITS.length

/** The scoped key of a row, and the key that gives it its place. */
export interface KeyUpdate {
  readonly id: string
  readonly orderKey: string
}

export type KeysById = ReadonlyMap<string, string | null>

const digit = (key: string): number => DIGITS.indexOf(key.charAt(0))

/** A key that ends in a zero would leave no room before it. */
const isValid = (key: string): boolean => /^[a-z]*[b-z]$/.test(key)

/** An empty bound is the start or the end of all keys. */
const midpoint = (lower: string, upper: string): string => {
  let shared = 0
  // Past its end, the lower key goes on in zeros: "b" is compared as "baa".
  while (shared < upper.length && (lower[shared] ?? "a") === upper[shared]) shared++
  if (shared > 0) return upper.slice(0, shared) + midpoint(lower.slice(shared), upper.slice(shared))
  const low = lower === "" ? 0 : digit(lower)
  const high = upper === "" ? BASE : digit(upper)
  if (high - low > 1) return DIGITS.charAt(Math.round((low + high) / 2))
  if (upper.length > 1) return upper.charAt(0)
  return DIGITS.charAt(low) + midpoint(lower.slice(1), "")
}

/** A key that sorts between the two. Null if one of them is not valid, or if they are in the wrong order. */
export const pinOrderKeyBetween = (lower: string | null, upper: string | null): string | null => {
  if (lower && !isValid(lower)) return null
  if (upper && !isValid(upper)) return null
  if (lower && upper && lower >= upper) return null
  return midpoint(lower ?? "", upper ?? "")
}

const written = (value: number, length: number): string => {
  let key = ""
  for (let rest = value; key.length < length; rest = Math.floor(rest / BASE)) {
    key = DIGITS.charAt(rest % BASE) + key
  }
  return key
}

/** `count` new keys in ascending order, spread evenly to leave room between them. */
export const generateSpreadPinOrderKeys = (count: number): ReadonlyArray<string> => {
  let length = 2
  while (BASE ** length <= 2 * (count + 1)) length++
  const step = BASE ** length / (count + 1)
  return Array.from({ length: count }, (_, place) => {
    const value = Math.round((place + 1) * step)
    return written(value % BASE === 0 ? value + 1 : value, length)
  })
}

const keyBetweenNeighbours = (
  orderedIds: ReadonlyArray<string>,
  keysById: KeysById,
  place: number,
  taken: ReadonlySet<string>
): string | null => {
  const neighbours = [orderedIds[place - 1], orderedIds[place + 1]]
  const [lower, upper] = neighbours.map((id) => (id === undefined ? null : (keysById.get(id) ?? undefined)))
  if (lower === undefined || upper === undefined) return null
  let key = pinOrderKeyBetween(lower, upper)
  while (key !== null && taken.has(key)) key = pinOrderKeyBetween(key, upper)
  return key
}

/**
 * The keys that give the rows this order. One is enough where both neighbours of the moved row have theirs, else all
 * rows get new ones. Keys of rows that stand elsewhere are not given out again.
 */
export const planPinnedReorder = ({
  keysById,
  movedId,
  orderedIds
}: {
  readonly orderedIds: ReadonlyArray<string>
  readonly keysById: KeysById
  readonly movedId: string
}): ReadonlyArray<KeyUpdate> => {
  const place = orderedIds.indexOf(movedId)
  if (place === -1) return []
  const inOrder = new Set(orderedIds)
  const taken = new Set([...keysById].flatMap(([id, key]) => (key === null || inOrder.has(id) ? [] : [key])))
  const own = keyBetweenNeighbours(orderedIds, keysById, place, taken)
  if (own !== null) return [{ id: movedId, orderKey: own }]
  const free = generateSpreadPinOrderKeys(orderedIds.length + taken.size).filter((key) => !taken.has(key))
  return orderedIds
    .map((id, index) => ({ id, orderKey: free[index]! }))
    .filter(({ id, orderKey }) => keysById.get(id) !== orderKey)
}

import { compareNames } from "@quarnix/shared/compareNames"
import { searchable } from "@quarnix/shared/textFinder"

// Ranks names against what was typed. Lower is better. Texts are compared as they are: callers make them `searchable`.

/** Each letter that a name has beyond the query costs a point, up to this many. */
const MOST_LENGTH_PENALTY = 64

const lengthPenalty = (value: string, query: string): number =>
  Math.min(MOST_LENGTH_PENALTY, Math.max(0, value.length - query.length))

/** `trimLeadingPattern` stands at the start of the text, such as the sign that opened the menu. */
export const normalizeSearchQuery = (
  raw: string,
  { trimLeadingPattern }: { readonly trimLeadingPattern?: RegExp } = {}
): string => {
  const trimmed = raw.trim()
  return searchable(trimLeadingPattern ? trimmed.replace(trimLeadingPattern, "") : trimmed)
}

/**
 * The cost of matching the query letter by letter. Null unless its letters stand in the value in their order. Gaps between them
 * cost more than a late start.
 */
const scoreSubsequenceMatch = (value: string, query: string): number | null => {
  if (query === "") return 0
  let first = -1
  let last = -1
  let gaps = 0
  for (const letter of query.split("")) {
    const at = value.indexOf(letter, last + 1)
    if (at < 0) return null
    if (first < 0) first = at
    else gaps += at - last - 1
    last = at
  }
  return 2 * first + 4 * gaps + lengthPenalty(value, query)
}

const WORD_BOUNDARIES = [" ", "-", "_", "/"]

const findBoundaryMatchIndex = (value: string, query: string, markers: ReadonlyArray<string>): number => {
  const places = markers
    .map((marker) => ({ marker, at: value.indexOf(marker + query) }))
    .filter(({ at }) => at >= 0)
    .map(({ at, marker }) => at + marker.length)
  return places.length === 0 ? -1 : Math.min(...places)
}

interface QueryMatch {
  readonly value: string
  readonly query: string
  /** What a match of each kind costs at least. A kind without a base does not count. */
  readonly exactBase: number
  readonly prefixBase?: number
  readonly boundaryBase?: number
  readonly includesBase?: number
  readonly fuzzyBase?: number
  readonly boundaryMarkers?: ReadonlyArray<string>
}

/** The first kind of match that applies decides, even if a later one would cost less. */
export const scoreQueryMatch = ({
  value,
  query,
  exactBase,
  prefixBase,
  boundaryBase,
  includesBase,
  fuzzyBase,
  boundaryMarkers = WORD_BOUNDARIES
}: QueryMatch): number | null => {
  if (value === "" || query === "") return null
  if (value === query) return exactBase
  const penalty = lengthPenalty(value, query)
  if (prefixBase !== undefined && value.startsWith(query)) return prefixBase + penalty
  const boundary = boundaryBase === undefined ? -1 : findBoundaryMatchIndex(value, query, boundaryMarkers)
  if (boundaryBase !== undefined && boundary >= 0) return boundaryBase + 2 * boundary + penalty
  const included = value.indexOf(query)
  if (includesBase !== undefined && included >= 0) return includesBase + 2 * included + penalty
  const fuzzy = fuzzyBase === undefined ? null : scoreSubsequenceMatch(value, query)
  return fuzzyBase === undefined || fuzzy === null ? null : fuzzyBase + fuzzy
}

export interface RankedResult<Item> {
  readonly item: Item
  readonly score: number
  readonly tieBreaker: string
}

const ranksBefore = (a: RankedResult<unknown>, b: RankedResult<unknown>): boolean =>
  a.score === b.score ? compareNames(a.tieBreaker, b.tieBreaker) < 0 : a.score < b.score

/**
 * Puts an entry into its place in `results`, and drops what then goes beyond `limit`. Change `results` in no other way: it has
 * to stay sorted.
 */
export const insertRankedSearchResult = <Item>(
  results: Array<RankedResult<Item>>,
  entry: RankedResult<Item>,
  limit: number
): void => {
  let from = 0
  let to = results.length
  while (from < to) {
    const middle = (from + to) >> 1
    if (ranksBefore(entry, results[middle]!)) to = middle
    else from = middle + 1
  }
  if (from >= limit) return
  results.splice(from, 0, entry)
  results.length = Math.min(results.length, limit)
}

import { useDeferredValue } from "react"

/** The rows of a table, or items of a list, that are drawn first: more than any screen shows. */
export const ROWS_AT_FIRST = 24
export const COLUMNS_AT_FIRST = 12

/** A phone draws this many parts without a noticeable delay. A short text may have thousands, of a few letters each. */
const MOST_AT_ONCE = 500

/**
 * Whether all parts of a table or list are drawn. One with very many begins with its first ones, and gets the others as soon
 * as there is time.
 */
export const useHasAll = (parts: number): boolean => useDeferredValue(true, parts <= MOST_AT_ONCE)

import { useDeferredValue } from "react"

/** Rows of a table, or items of a list: more than any screen shows. */
export const ROWS_AT_FIRST = 24
export const COLUMNS_AT_FIRST = 12

/** What a phone draws before anybody notices. A few letters each make thousands of a short text. */
const MOST_AT_ONCE = 500

/** Whether so many parts are all drawn. What begins with more has its first ones shown, and the others as soon as there is time. */
export const useHasAll = (parts: number): boolean => useDeferredValue(true, parts <= MOST_AT_ONCE)

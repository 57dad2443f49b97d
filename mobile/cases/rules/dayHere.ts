import { localDateKey } from "../../theme/pickers/calendarDate"
import { dayNumber } from "../../workbench/rules/days"

const MOMENT = /T.*(?:Z|[+-]\d{2}:?\d{2})$/

/**
 * The date of a text, YYYY-MM-DD. Dates and local times are taken as they are written; a moment has the date that it had
 * here. Null for a text without either.
 */
export const dayHere = (text: string): string | null => {
  const moment = MOMENT.test(text) ? Date.parse(text) : Number.NaN
  if (!Number.isNaN(moment)) return localDateKey(new Date(moment))
  return dayNumber(text) === null ? null : text.slice(0, 10)
}

export const dayNumberHere = (text: string): number | null => dayNumber(dayHere(text))

/** As it fits into a narrow column: 03/07. */
export const shortDate = (date: string): string => `${date.slice(5, 7)}/${date.slice(8, 10)}`

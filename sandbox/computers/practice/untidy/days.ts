import { localDay } from "../../workbench/workbench.ts"

/** A day so far from today, whatever day of the week it is; with an hour where one is given. */
export const dayFrom = (
  now: number,
  { days = 0, years = 0 }: { readonly days?: number; readonly years?: number },
  time?: string
): string => {
  const date = new Date(now)
  date.setFullYear(date.getFullYear() + years, date.getMonth(), date.getDate() + days)
  return time === undefined ? localDay(date.getTime()) : `${localDay(date.getTime())}T${time}`
}

/** In milliseconds; null for what is no moment. */
export const toSortableTimestamp = (time: string | null | undefined): number | null => {
  const moment = Date.parse(time ?? "")
  return Number.isNaN(moment) ? null : moment
}

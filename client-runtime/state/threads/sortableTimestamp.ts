/** The time in milliseconds since the epoch; null for a text that is no time. */
export const toSortableTimestamp = (time: string | null | undefined): number | null => {
  const moment = Date.parse(time ?? "")
  return Number.isNaN(moment) ? null : moment
}

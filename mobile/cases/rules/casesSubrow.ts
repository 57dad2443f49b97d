import type { TabEnvironments } from "../../connection/computers/tabEnvironments"
import { localDateKey } from "../../theme/pickers/calendarDate"
import { dayNumber, monthDayLabel } from "../../workbench/rules/days"

// One line under the title of the cases: how many there are, and from when.

const clockOf = (time: Date) =>
  [time.getHours(), time.getMinutes()].map((part) => String(part).padStart(2, "0")).join(":")

/** With the date, unless it was today. Null for a text without a time. */
const formatSyncClock = (iso: string | null, now: number): string | null => {
  const time = new Date(iso ?? "")
  if (Number.isNaN(time.getTime())) return null
  const day = localDateKey(time)
  const clock = clockOf(time)
  return day === localDateKey(new Date(now)) ? clock : `${monthDayLabel(dayNumber(day)!)} ${clock}`
}

/** The latest of the times that can be read, as it was written. */
export const latestSyncTimestamp = (values: ReadonlyArray<string | null>): string | null =>
  values.reduce<string | null>((latest, value) => {
    const [time, best] = [Date.parse(value ?? ""), Date.parse(latest ?? "")]
    return time > best || (Number.isNaN(best) && !Number.isNaN(time)) ? value : latest
  }, null)

export interface CasesSubrow {
  readonly online: boolean
  readonly text: string
}

export const buildCasesSubrow = ({
  caseCount,
  environments,
  hiddenEnvironmentIds,
  lastSyncedAt,
  now
}: TabEnvironments & {
  readonly caseCount: number
  readonly lastSyncedAt: string | null
  readonly now: number
}): CasesSubrow => {
  const computers = environments.filter(({ environmentId }) => !hiddenEnvironmentIds.has(environmentId))
  const nameOf = ({ label }: { readonly label: string }) => label || "电脑"
  const [first] = computers
  if (first === undefined) return { online: false, text: `${caseCount} 个在办 · 还没连电脑` }

  const connected = computers.filter(({ connectionState }) => connectionState === "connected")
  if (connected.length === 0) {
    const away =
      computers.length === 1 ? `${nameOf(first)} 离线` : `${nameOf(first)} 等 ${computers.length} 台离线`
    const clock = formatSyncClock(lastSyncedAt, now)
    return { online: false, text: `${away}，看的是${clock === null ? "上次" : ` ${clock} `}同步的那份` }
  }
  const names = connected.map(nameOf)
  const there = names.length > 2 ? `${names[0]} 等 ${names.length} 台在线` : `${names.join("、")} 在线`
  return { online: true, text: `${caseCount} 个在办 · ${computers.length} 台电脑 · ${there}` }
}

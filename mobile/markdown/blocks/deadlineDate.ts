import { isStatutoryWorkday } from "../../calculators/rules/holidays"
import { type CalendarDate, localDateKey, addDays, plusMonths } from "../../theme/time/calendarDate"
import {
  beginsBefore,
  beginsWith,
  countsBack,
  isDeadline,
  isDelivery,
  isLastDay,
  isWindow,
  mayBeDeadline,
  mayBeginWith
} from "./deadline/deadlineSigns"
import { type NamedDay, type NamedPeriod, readDeadlineWords } from "./deadline/deadlineWords"

// A deadline is a day of its own ("4月20日开庭"), a last day ("4月20日前", "至4月20日"), or a period, whose beginning may be
// named or not ("3月1日送达，15日内上诉"). It stands preselected when it goes into a lawyer's calendar: rather none than a
// wrong one.

type Part = NamedDay | NamedPeriod

const isDay = (part: Part | undefined): part is NamedDay => part?.kind === "day"
const isPeriod = (part: Part): part is NamedPeriod => part.kind === "period"

interface Answer {
  /** Null where the words leave it open. */
  readonly date: CalendarDate | null
  /** Where its period begins. */
  readonly from?: NamedDay | "today"
}

const OPEN: Answer = { date: null }

/** Whether its first day is meant, the day before or the whole holiday, the words leave open. */
const HOLIDAY =
  /元旦|除夕|春节|元宵|端午|中秋|劳动节|(?:清明|国庆|五一|十一)[节前后长假]|(?<![环细情])节[前后]/

const workdaysBefore = (date: CalendarDate, count: number): CalendarDate => {
  let day = date
  for (let left = count; left > 0; left -= isStatutoryWorkday(day) ? 1 : 0) day = addDays(day, -1)
  return day
}

/**
 * Working days count as days, which is early rather than late. Back from a day it would be late: there weekends and
 * holidays are left out.
 */
const endOf = (period: NamedPeriod, start: CalendarDate): CalendarDate => {
  const { days, months, workdays } = period
  if (!countsBack(period)) return addDays(plusMonths(start, months), days)
  return workdaysBefore(addDays(plusMonths(start, -months), workdays - days), workdays)
}

/** "3月1日判决，3月5日送达，15日内上诉": what was delivered counts from that day, and not from its own. */
const withoutUndelivered = (days: ReadonlyArray<NamedDay>): ReadonlyArray<NamedDay> => {
  const delivered = days.filter(isDelivery)
  return delivered.length > 0 ? delivered : days
}

/** The days on which a period may end, counted from those to which the surest sign ties it. */
const endsOf = (
  period: NamedPeriod,
  parts: ReadonlyArray<Part>,
  today: CalendarDate
): ReadonlyArray<Answer> => {
  if (isWindow(period) || HOLIDAY.test(period.before)) return [OPEN]
  const place = parts.indexOf(period)
  const days = parts.filter(isDay)
  const isPast = (day: NamedDay) => day.date! <= today

  const starts = [
    // "自3月1日起15日内", "4月20日开庭前3日"
    days.filter(
      (day) =>
        /^起(?!诉)/.test(day.after) ||
        (period.isJoined && day === parts[place - 1] && /[起后前算]/.test(period.gap))
    ),
    withoutUndelivered(days.filter((day) => beginsWith(period, day))),
    // "3月1日立案，15日内答辩", "5月1日到期，提前30日通知"
    days.filter(
      (day) =>
        (countsBack(period) ? period.before.endsWith("提前") : isPast(day)) && mayBeginWith(period, day)
    )
  ].find((tied) => tied.length > 0)
  if (starts !== undefined) {
    return starts.map((from) => {
      // A period doesn't count the day of its event; "自3月2日起算" names the first one that it does.
      const start = /^起?计?算/.test(from.after) ? addDays(from.date!, -1) : from.date!
      return { from, date: endOf(period, start) }
    })
  }

  // It may run already if the days beside it are still to come, and come later than what it begins with.
  const end = endOf(period, today)
  const runs = days
    .filter((day) => !isLastDay(day))
    .every(
      (day) => !isPast(day) && day.date! >= end && (beginsBefore(period, day) ?? parts.indexOf(day) > place)
    )
  return [runs && !countsBack(period) ? { date: end, from: "today" } : OPEN]
}

/** "4月15日、20日开庭", "3至5日内" */
const isOneOfSeveral = (part: Part, last: Part | undefined): boolean =>
  isDay(part) ? isDay(last) && /^[至到~、和及与或-]$/.test(part.gap) : /\d[至到~-]$/.test(part.before)

/** Of what stands before a day, what it leaves standing. */
const stillMeant = (earlier: ReadonlyArray<Part>, { before, gap }: NamedDay): ReadonlyArray<Part> => {
  if (/顺延[至到]$/.test(gap)) return []
  // "举证期限自3月5日至3月20日", "由4月10日延长至4月20日"
  const isEnd = /^起?[至到~-]$/.test(gap) && /[自从期]/.test(before)
  return isEnd || /(?:延|改|变更|调整)[^,。;]{0,4}$/.test(gap) ? earlier.slice(0, -1) : earlier
}

/** "15日内，即2月13日", "2月13日前（收到后15日内）": the day is the end of the period. */
const isExplained = (period: NamedPeriod, last: Part | undefined, next: Part | undefined): boolean =>
  !countsBack(period) &&
  ((isDay(last) && /^[之以]?前?,?(?:\([^)]*|即.*)$/.test(period.gap)) ||
    (isDay(next) &&
      isLastDay(next) &&
      /^(?:[^,]{0,6}[期效限间])?[以之内,(:自起于至到为在截止最迟晚不即]*$|即$/.test(next.gap)))

const answersIn = (words: ReadonlyArray<Part>, today: CalendarDate): ReadonlyArray<Answer> => {
  let parts: ReadonlyArray<Part> = []
  for (const part of words) {
    const meant = isDay(part) ? stillMeant(parts, part) : parts
    if (isDay(part) && part.date === null) return [OPEN]
    if (meant === parts && isOneOfSeveral(part, parts.at(-1))) return [OPEN]
    parts = [...meant, part]
  }

  const periods = parts.filter(isPeriod)
  const deadlines = periods.some(isDeadline) ? periods.filter(isDeadline) : periods.filter(mayBeDeadline)
  const ends = deadlines
    .filter((period) => {
      const place = parts.indexOf(period)
      return !isExplained(period, parts[place - 1], parts[place + 1])
    })
    .flatMap((period) => endsOf(period, parts, today))

  const days = parts.filter(isDay)
  const lastDays = days.filter((day) => isLastDay(day) && ends.every(({ from }) => from !== day))
  if (ends.length + lastDays.length > 0) return [...ends, ...lastDays]
  const coming = days.filter(({ date }) => date! >= today)
  return coming.length > 0 ? coming : days
}

const read = (phrase: string, now: Date): Answer => {
  const today = localDateKey(now)
  const [answer = OPEN, ...others] = answersIn(readDeadlineWords(phrase, today), today)
  return others.every(({ date }) => date === answer.date) ? answer : OPEN
}

export const resolveDeadlineDate = (phrase: string, now: Date): CalendarDate | null => read(phrase, now).date

/** Whether the day is right only if what begins the period happens today: the words don't say when it did. */
export const countsFromToday = (phrase: string, now: Date): boolean => read(phrase, now).from === "today"

/** "尽快" and "开庭前" say nothing of when, but "明天前" does. */
const SPEAKS_OF_A_DAY = /[\d年月日天周旬]|星期|礼拜/

/** The day that is chosen at first: none where the words leave it open, today where they don't speak of any. */
export const defaultCalendarDate = (phrase: string | null, now: Date): CalendarDate | "" => {
  const date = phrase === null ? null : resolveDeadlineDate(phrase, now)
  if (date !== null) return date
  return phrase !== null && (SPEAKS_OF_A_DAY.test(phrase) || HOLIDAY.test(phrase)) ? "" : localDateKey(now)
}

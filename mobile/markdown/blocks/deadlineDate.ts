import {
  type CalendarDate,
  dayNumber,
  isCalendarDate,
  localDateKey,
  plusDays,
  plusMonths,
  yearOf
} from "../../theme/time/calendarDate"

// The day stands preselected when a deadline goes into a lawyer's calendar: rather none than a wrong one.

const DIGITS = "零一二三四五六七八九"
const UNITS: Readonly<Record<string, number>> = { 十: 10, 百: 100, 千: 1000 }

/** "一百零五" and "105" are both 105. */
export const parseChineseNumber = (text: string): number | null => {
  if (/^\d+$/.test(text)) return Number(text)
  let total = 0
  let digit = 0
  for (const character of text.replaceAll("两", "二").replaceAll("〇", "零")) {
    const value = DIGITS.indexOf(character)
    const unit = UNITS[character]
    if (unit !== undefined) {
      total += (digit || 1) * unit
      digit = 0
    } else if (value >= 0 && digit === 0) digit = value
    else return null
  }
  return text === "" ? null : total + digit
}

const YEAR_IN_CHARACTERS = /[〇零一二三四五六七八九]{4}(?=\s*年)/g
const NUMBER = /[\d〇零一二两三四五六七八九十百千]+/g

const withPlainNumbers = (phrase: string): string =>
  phrase
    .replace(YEAR_IN_CHARACTERS, (year) => Array.from(year, (digit) => parseChineseNumber(digit)).join(""))
    .replace(NUMBER, (number) => String(parseChineseNumber(number) ?? number))
    .replace(YEAR_END, (_, year: string) => `${year}12月底`)

const DATE =
  /(?:(\d{4})\s*年\s*)?(?<!\d)(\d{1,2})\s*月\s*(?:(\d{1,2})(?![\d天])\s*[日号]?|[底末])|(?<!\d)(\d{4})[-./](\d{1,2})[-./](\d{1,2})(?!\d)/g

const YEAR_END = /(\d{4}\s*年)\s*[底末]/g

const BEFORE = /^\s*[之以]?前/

/** "本月15日" is a day of the month in which it was written, and "前三日" counts backwards: neither is a period from now. */
const PERIOD =
  "(?<![\\d前月])(\\d{1,3})\\s*(个\\s*工作日|个\\s*月|月(?=\\s*以?内)|年|日|天|周(?!岁)|个?\\s*星期)(?!\\s*[之以]?前)"
const PERIOD_IN_TEXT = new RegExp(PERIOD)
const PERIOD_FROM_EVENT = new RegExp(`[起自]\\s*${PERIOD}`)
/** Behind a date from which the period counts. */
const PERIOD_FROM_DATE = new RegExp(`^[^\\d，。；,;]*[起后]\\s*${PERIOD}`)

/** Without a day it is the last of the month. */
const dateText = (year: number, month: string, day: string | undefined): string => {
  const dateOf = (dayOfMonth: string) =>
    [String(year).padStart(4, "0"), month.padStart(2, "0"), dayOfMonth.padStart(2, "0")].join("-")
  if (day !== undefined) return dateOf(day)
  const first = dateOf("01")
  return isCalendarDate(first) ? plusDays(plusMonths(first, 1), -1) : first
}

/** Words of late December may be read in the new year; by spring, "12月31日前" is the next one. */
const LAST_YEAR_DAYS = 60

/** A date without its year is the one nearest to today, and of last year only while that is fresh. An impossible one is none. */
const readDate = (match: RegExpExecArray, today: CalendarDate): CalendarDate | null => {
  const [
    ,
    chineseYear,
    chineseMonth,
    chineseDay,
    year = chineseYear,
    month = chineseMonth!,
    day = chineseDay
  ] = match
  const thisYear = Number(today.slice(0, 4))
  const years = year === undefined ? [thisYear, thisYear + 1, thisYear - 1] : [Number(year)]
  const distance = (date: CalendarDate) => Math.abs(dayNumber(date) - dayNumber(today))
  const isMeant = (date: CalendarDate) =>
    year !== undefined || yearOf(date) >= thisYear || distance(date) <= LAST_YEAR_DAYS
  const dates = years
    .map((each) => dateText(each, month, day))
    .filter(isCalendarDate)
    .filter(isMeant)
  return dates.toSorted((one, other) => distance(one) - distance(other))[0] ?? null
}

const afterPeriod = (start: CalendarDate, [, count, unit = ""]: RegExpExecArray): CalendarDate => {
  if (unit.startsWith("年")) return plusMonths(start, Number(count) * 12)
  if (unit.endsWith("月")) return plusMonths(start, Number(count))
  return plusDays(start, Number(count) * (/周|星期/.test(unit) ? 7 : 1))
}

/** The day that a deadline's words mean, working days counted as days. */
export const resolveDeadlineDate = (phrase: string, now: Date): CalendarDate | null => {
  const today = localDateKey(now)
  const text = withPlainNumbers(phrase)
  const dates = [...text.matchAll(DATE)].map((match) => ({
    date: readDate(match, today),
    rest: text.slice(match.index + match[0].length)
  }))
  const named = dates.find(({ rest }) => BEFORE.test(rest)) ?? dates[0]
  if (named === undefined) {
    const period = PERIOD_FROM_EVENT.exec(text) ?? PERIOD_IN_TEXT.exec(text)
    return period && afterPeriod(today, period)
  }
  const period = BEFORE.test(named.rest) ? null : PERIOD_FROM_DATE.exec(named.rest)
  return named.date !== null && period !== null ? afterPeriod(named.date, period) : named.date
}

export const defaultCalendarDate = (phrase: string | null, now: Date): CalendarDate =>
  (phrase === null ? null : resolveDeadlineDate(phrase, now)) ?? localDateKey(now)

import { type CalendarDate, addDays, weekday } from "./calendarDate"

/**
 * The official schedule of one year. Another year is one more block in `HOLIDAY_YEARS`: what users read about
 * the years covered follows from it.
 */
interface HolidayYear {
  readonly year: number
  /** The notice that announced the schedule. */
  readonly source: string
  readonly holidays: ReadonlyArray<{
    readonly name: string
    readonly rest: readonly [first: CalendarDate, last: CalendarDate]
    /** Saturdays and Sundays worked in return. */
    readonly makeUp: ReadonlyArray<CalendarDate>
  }>
}

export const HOLIDAY_YEARS: ReadonlyArray<HolidayYear> = [
  {
    year: 2026,
    source: "国办发明电〔2025〕7号",
    holidays: [
      { name: "元旦", rest: ["2026-01-01", "2026-01-03"], makeUp: ["2026-01-04"] },
      { name: "春节", rest: ["2026-02-15", "2026-02-23"], makeUp: ["2026-02-14", "2026-02-28"] },
      { name: "清明节", rest: ["2026-04-04", "2026-04-06"], makeUp: [] },
      { name: "劳动节", rest: ["2026-05-01", "2026-05-05"], makeUp: ["2026-05-09"] },
      { name: "端午节", rest: ["2026-06-19", "2026-06-21"], makeUp: [] },
      { name: "中秋节", rest: ["2026-09-25", "2026-09-27"], makeUp: [] },
      { name: "国庆节", rest: ["2026-10-01", "2026-10-07"], makeUp: ["2026-09-20", "2026-10-10"] }
    ]
  },
  {
    year: 2027,
    source: "国办发明电〔2026〕10号",
    holidays: [
      { name: "元旦", rest: ["2027-01-01", "2027-01-03"], makeUp: [] },
      { name: "春节", rest: ["2027-02-05", "2027-02-13"], makeUp: ["2027-01-31", "2027-02-14"] },
      { name: "清明节", rest: ["2027-04-03", "2027-04-05"], makeUp: [] },
      { name: "劳动节", rest: ["2027-05-01", "2027-05-05"], makeUp: ["2027-05-08"] },
      { name: "端午节", rest: ["2027-06-09", "2027-06-09"], makeUp: [] },
      { name: "中秋节", rest: ["2027-09-15", "2027-09-15"], makeUp: [] },
      { name: "国庆节", rest: ["2027-10-01", "2027-10-07"], makeUp: ["2027-09-26", "2027-10-09"] }
    ]
  }
]

interface HolidayMark {
  readonly name: string
  /** "work" is a weekend day worked in return for a holiday. */
  readonly kind: "off" | "work"
}

const CN_HOLIDAYS: ReadonlyMap<CalendarDate, HolidayMark> = new Map(
  HOLIDAY_YEARS.flatMap(({ holidays }) =>
    holidays.flatMap(({ name, rest: [first, last], makeUp }) => {
      const marks: Array<[CalendarDate, HolidayMark]> = []
      for (let date = first; date <= last; date = addDays(date, 1)) marks.push([date, { name, kind: "off" }])
      for (const date of makeUp) marks.push([date, { name: `${name}调休`, kind: "work" }])
      return marks
    })
  )
)

/** The years whose holidays are known. For all others only the weekend counts. */
export const coveredYears = (): ReadonlyArray<number> => HOLIDAY_YEARS.map(({ year }) => year)

export const holidayMark = (date: CalendarDate): HolidayMark | null => CN_HOLIDAYS.get(date) ?? null

/** Why a date is no workday. Null for a workday. */
export const describeNonWorkday = (date: CalendarDate): string | null => {
  const mark = holidayMark(date)
  if (mark !== null) return mark.kind === "off" ? `${mark.name}（法定节假日）` : null
  switch (weekday(date)) {
    case 6:
      return "周六（公休日）"
    case 0:
      return "周日（公休日）"
    default:
      return null
  }
}

export const isStatutoryWorkday = (date: CalendarDate): boolean => describeNonWorkday(date) === null

import { describe, expect, it } from "vitest"
import { coveredYears, describeNonWorkday, holidayMark, isStatutoryWorkday } from "../../theme/time/holidays"
import { addMonths, calculateDeadline, formatDeadlineFormula } from "./deadlines"

describe("workdays", () => {
  it.each([
    ["a make-up Sunday", "2026-01-04", null],
    ["a holiday Monday", "2026-10-05", "国庆节（法定节假日）"],
    ["the last day of a holiday", "2026-02-23", "春节（法定节假日）"],
    ["the day after a holiday", "2026-02-24", null],
    ["a plain Saturday", "2026-03-07", "周六（公休日）"],
    ["a plain Sunday", "2026-03-08", "周日（公休日）"],
    ["a holiday's first day, a Saturday", "2027-05-01", "劳动节（法定节假日）"],
    ["a holiday's last day, a Saturday", "2027-02-13", "春节（法定节假日）"],
    ["a holiday of a single day", "2027-06-09", "端午节（法定节假日）"],
    ["National Day's Monday in a year without a schedule", "2028-10-02", null]
  ])("%s", (_, date, reason) => {
    expect(describeNonWorkday(date)).toBe(reason)
    expect(isStatutoryWorkday(date)).toBe(reason === null)
  })

  it("names what a make-up day stands for", () => {
    expect(holidayMark("2026-02-28")).toEqual({ name: "春节调休", kind: "work" })
    expect(holidayMark("2028-10-02")).toBeNull()
  })

  // The law gives 13 days. Whatever else the schedule frees is worked on a weekend.
  it.each(coveredYears())("%i has 13 workdays fewer than it has weekdays", (year) => {
    const days = Array.from({ length: 366 }, (_, day) => new Date(Date.UTC(year, 0, day + 1)))
    const ofYear = days.filter((day) => day.getUTCFullYear() === year)
    const weekdays = ofYear.filter((day) => ![0, 6].includes(day.getUTCDay()))
    const workdays = ofYear.filter((day) => isStatutoryWorkday(day.toISOString().slice(0, 10)))
    expect(weekdays.length - workdays.length).toBe(13)
  })

  it("knows the weekends that the notices have worked", () => {
    const days = Array.from({ length: 730 }, (_, day) => new Date(Date.UTC(2026, 0, day + 1)))
    const worked = days
      .filter((day) => [0, 6].includes(day.getUTCDay()))
      .map((day) => day.toISOString().slice(0, 10))
      .filter(isStatutoryWorkday)
    expect(worked.map((date) => date.slice(2).replaceAll("-", "")).join(" ")).toBe(
      "260104 260214 260228 260509 260920 261010 270131 270214 270508 270926 271009"
    )
  })
})

it.each([
  ["2026-01-31", 1, "2026-02-28"],
  ["2026-08-31", 6, "2027-02-28"],
  ["2027-08-31", 6, "2028-02-29"],
  ["2026-03-31", 3, "2026-06-30"],
  ["2026-11-30", 1, "2026-12-30"],
  ["2026-12-31", 0, "2026-12-31"]
])("%s and %d months is %s", (date, months, later) => {
  expect(addMonths(date, months)).toBe(later)
})

// Counted by hand on a calendar of 2027, first the period that the article gives, then the holidays of that year.
it.each([
  [
    "laborArbitrationLimitation",
    "2026-01-30",
    "2027-01-30",
    "2027-01-31",
    "第二十七条；《民法典》第二百零三条"
  ],
  [
    "civilLimitation",
    "2024-02-09",
    "2027-02-09",
    "2027-02-14",
    "第一百八十八条；《民法典》第二百零一条至第二百零三条"
  ],
  ["courtFee", "2027-09-24", "2027-10-01", "2027-10-08", "诉讼费用交纳办法》第二十二条"],
  ["defense", "2027-04-16", "2027-05-01", "2027-05-06", "民事诉讼法》第一百二十八条、第一百三十条"],
  ["evidence", "2027-02-07", "2027-02-07", "2027-02-07", "民事诉讼证据的若干规定》第五十一条"],
  [
    "arbitrationAwardSuit",
    "2027-05-25",
    "2027-06-09",
    "2027-06-10",
    "第五十条；终局裁决劳动者起诉见第四十八条"
  ],
  ["employerRevokeAward", "2027-08-16", "2027-09-15", "2027-09-16", "劳动争议调解仲裁法》第四十九条"],
  ["judgmentAppeal", "2026-12-17", "2027-01-01", "2027-01-04", "民事诉讼法》第一百七十一条"],
  ["rulingAppeal", "2027-03-25", "2027-04-04", "2027-04-06", "民事诉讼法》第一百七十一条"],
  ["retrial", "2026-10-03", "2027-04-03", "2027-04-06", "民事诉讼法》第二百一十六条"],
  ["enforcement", "2025-05-08", "2027-05-08", "2027-05-08", "民事诉讼法》第二百五十条"],
  ["freezeDeposit", "2026-02-06", "2027-02-06", "2027-02-06", "解释》第四百八十五条"],
  ["seizeMovable", "2025-05-03", "2027-05-03", "2027-05-03", "解释》第四百八十五条"],
  ["seizeRealEstate", "2024-10-02", "2027-10-02", "2027-10-02", "解释》第四百八十五条"],
  ["preservationSuit", "2027-08-27", "2027-09-26", "2027-09-26", "民事诉讼法》第一百零四条"],
  ["arbitrationLimit", "2027-08-25", "2027-10-09", "2027-10-09", "劳动争议调解仲裁法》第四十三条"],
  ["trialLimitOrdinary", "2027-03-10", "2027-09-10", "2027-09-10", "民事诉讼法》第一百五十二条"],
  ["trialLimitSummary", "2027-01-05", "2027-04-05", "2027-04-06", "民事诉讼法》第一百六十四条"],
  ["appealLimit", "2027-06-15", "2027-09-15", "2027-09-16", "民事诉讼法》第一百八十三条"]
])("%s from %s lasts until %s, and so ends on %s", (preset, base, rawDate, date, article) => {
  const deadline = calculateDeadline(base, preset)
  expect(deadline).toMatchObject({ rawDate, date, holidayTableCovered: true })
  expect(deadline.legalBasis).toContain(article)
})

describe("calculateDeadline", () => {
  it.each([
    ["runs from the day after the event", "defense", "2026-03-02", "2026-03-17", "2026-03-17"],
    ["moves off a holiday", "judgmentAppeal", "2026-09-16", "2026-10-01", "2026-10-08"],
    ["moves off the longest holiday", "defense", "2026-01-31", "2026-02-15", "2026-02-24"],
    ["stays on a make-up Saturday", "defense", "2026-09-25", "2026-10-10", "2026-10-10"],
    [
      "knows only weekends in a year without a schedule",
      "courtFee",
      "2027-12-25",
      "2028-01-01",
      "2028-01-03"
    ],
    [
      "clamps years to a shorter month",
      "laborArbitrationLimitation",
      "2024-02-29",
      "2025-02-28",
      "2025-02-28"
    ],
    ["leaves a day named by the court alone", "evidence", "2026-03-08", "2026-03-08", "2026-03-08"],
    // A freeze that ends on a holiday has ended: filing on the next workday would be too late.
    ["never prolongs a freeze", "freezeDeposit", "2025-10-01", "2026-10-01", "2026-10-01"],
    ["never prolongs a seizure of goods", "seizeMovable", "2024-02-16", "2026-02-16", "2026-02-16"],
    ["never prolongs a seizure of land", "seizeRealEstate", "2023-05-02", "2026-05-02", "2026-05-02"]
  ])("%s", (_, preset, base, rawDate, date) => {
    expect(calculateDeadline(base, preset)).toMatchObject({ rawDate, date, rolledOver: rawDate !== date })
  })

  it.each([
    ["2026-03-02", "defense", true],
    ["2027-12-25", "courtFee", false],
    // Neither a freeze nor a day named by the court depends on holidays.
    ["2027-12-25", "freezeDeposit", true],
    ["2028-03-02", "evidence", true]
  ])("from %s, %s rests on known holidays: %s", (base, preset, covered) => {
    expect(calculateDeadline(base, preset).holidayTableCovered).toBe(covered)
  })

  it.each(["laborArbitrationLimitation", "civilLimitation"])("moves %s by the Civil Code alone", (preset) => {
    expect(calculateDeadline("2026-03-02", preset).legalBasis).not.toContain("民事诉讼法")
  })

  it("does not promise a freeze the extension that other periods have", () => {
    const { note, legalBasis } = calculateDeadline("2026-03-02", "freezeDeposit")
    expect(note).toContain("续行手续须在期满前办理。")
    expect(note).not.toContain("顺延至")
    expect(legalBasis).not.toContain("第八十五条")
  })

  it.each([
    ["2026-10-07", null],
    ["2026-10-08", null],
    ["2026-10-09", 1],
    ["2026-11-08", 31]
  ])("on %s is overdue by %s", (today, overdueDays) => {
    expect(calculateDeadline("2026-09-16", "judgmentAppeal", { today })).toMatchObject({ overdueDays })
  })

  it("keeps the raw day when asked not to roll over", () => {
    expect(calculateDeadline("2026-09-16", "judgmentAppeal", { rollover: false }).date).toBe("2026-10-01")
  })

  it.each([
    ["", "judgmentAppeal", "请选择基准日"],
    ["2026-2-3", "judgmentAppeal", "请选择基准日"],
    ["2026-02-30", "judgmentAppeal", "基准日无效"],
    ["2026-13-01", "judgmentAppeal", "基准日无效"],
    ["9999-12-31", "judgmentAppeal", "日期超出支持范围"],
    ["2026-03-02", "toString", "请选择期限类型"]
  ])("refuses %j with %s", (base, preset, message) => {
    expect(() => calculateDeadline(base, preset)).toThrow(message)
  })
})

describe("formatDeadlineFormula", () => {
  it("lays out a deadline that moved", () => {
    expect(formatDeadlineFormula(calculateDeadline("2026-09-16", "judgmentAppeal"))).toBe(
      [
        "名目　　：判决上诉期",
        "起算日　：2026-09-16（判决书送达之日）",
        "规则　　：次日起算，15 日",
        "原始届满：2026-10-01",
        "顺延　　：2026-10-01 为国庆节（法定节假日），顺延至 2026-10-08",
        "截止日　：2026-10-08",
        "依据　　：《民事诉讼法》第一百七十一条；《民事诉讼法》第八十五条第三款",
        "提醒　　：提前 7 天、3 天、1 天及当天"
      ].join("\n")
    )
  })

  it.each([
    [
      "evidence",
      "2026-03-08",
      ["提示　　：一审普通程序不少于十五日，具体以法院通知为准"],
      ["规则", "原始届满"]
    ],
    ["seizeMovable", "2026-03-02", ["提醒　　：提前 30 天、7 天、1 天及当天"], ["顺延　", "未内置"]],
    ["arbitrationLimit", "2026-03-02", ["提醒　　：无"], ["时效说明"]],
    ["retrial", "2026-03-02", ["规则　　：次日起算，6 个月"], []],
    [
      "civilLimitation",
      "2026-03-02",
      [
        "规则　　：次日起算，3 年",
        "时效说明：不发生中止、中断时的届满日",
        "提示　　：该年份法定节假日表未内置，仅按周末顺延，请核对"
      ],
      []
    ]
  ])("%s has the lines that apply to it", (preset, base, present, absent) => {
    const text = formatDeadlineFormula(calculateDeadline(base, preset))
    for (const line of present) expect(text.split("\n")).toContain(line)
    for (const part of absent) expect(text).not.toContain(part)
  })
})

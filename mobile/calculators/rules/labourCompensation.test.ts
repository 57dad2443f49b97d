import { describe, expect, it } from "vitest"
import {
  calculateCompensation,
  calculateSeniority,
  type CompensationInput,
  type CompensationResult
} from "./labourCompensation"
import { DEFAULT_REGION_PARAMS } from "./regionalParameters"

describe("length of service", () => {
  it.each([
    ["the day that completes six months", "2020-03-15", "2025-09-15", 5, 6, 6],
    ["the day before it", "2020-03-15", "2025-09-14", 5, 5, 5.5],
    ["no day at all", "2020-03-15", "2020-03-15", 0, 0, 0],
    ["a single day", "2020-03-15", "2020-03-16", 0, 0, 0.5],
    ["the last day before an anniversary", "2020-03-15", "2021-03-14", 0, 11, 1],
    ["six months ending in a shorter month", "2024-08-31", "2025-02-28", 0, 6, 1],
    ["an anniversary of 29 February", "2020-02-29", "2021-02-28", 1, 0, 1],
    ["a month counted from that anniversary", "2020-02-29", "2021-03-28", 1, 1, 1.5],
    ["six months counted from it", "2020-02-29", "2021-08-28", 1, 6, 2],
    ["the day before the next 29 February", "2020-02-29", "2024-02-28", 3, 11, 4],
    ["one day short of the end of July", "2019-01-31", "2025-07-30", 6, 5, 6.5],
    ["the end of July", "2019-01-31", "2025-07-31", 6, 6, 7]
  ])("%s", (_, start, end, fullYears, remainderMonths, seniorityYears) => {
    expect(calculateSeniority(start, end)).toEqual({ fullYears, remainderMonths, seniorityYears })
  })
})

const TEN_THOUSAND: CompensationInput = {
  employmentDate: "2020-03-15",
  terminationDate: "2025-09-20",
  monthlyWageCents: 1_000_000
}

const capCents = 3 * DEFAULT_REGION_PARAMS.avgMonthlyWageCents
const TWENTY_ONE_YEARS = { employmentDate: "2004-01-01", terminationDate: "2024-09-01" }

describe("claims", () => {
  it.each<[string, Partial<CompensationInput>, Partial<CompensationResult>]>([
    ["nothing when the employee resigns", { terminationType: "voluntary" }, { totalCents: 0 }],
    [
      "twice the severance when unlawful, and nothing beside it",
      { terminationType: "illegal", noThirtyDayNotice: true },
      { illegalTerminationCents: 12_000_000, severanceCents: 0, noticePayCents: 0, totalCents: 12_000_000 }
    ],
    [
      "severance alone when notice was given",
      { terminationType: "article40" },
      { severanceCents: 6_000_000, noticePayCents: 0 }
    ],
    [
      "every item at once",
      {
        terminationType: "article40",
        noThirtyDayNotice: true,
        unsignedContractMonths: 5,
        weekdayOvertimeHours: 10,
        restDayOvertimeHours: 7,
        holidayOvertimeHours: 3,
        paidOvertimeCents: 50_000,
        unusedAnnualLeaveDays: 4,
        unpaidWagesCents: 200_000
      },
      {
        severanceCents: 6_000_000,
        noticePayCents: 1_000_000,
        unsignedContractClaimMonths: 4,
        unsignedContractCents: 4_000_000,
        dailyWageCents: 45_977,
        hourlyWageCents: 5_747,
        overtimeCents: 168_386,
        annualLeaveCents: 367_816,
        totalCents: 11_736_202
      }
    ],
    [
      "no cap on the years at exactly three times the average wage",
      { ...TWENTY_ONE_YEARS, terminationType: "mutualByCompany", monthlyWageCents: capCents },
      { severanceBasisCents: capCents, severanceCents: 21 * capCents }
    ],
    [
      "a cap on wage and years one cent above",
      { ...TWENTY_ONE_YEARS, terminationType: "mutualByCompany", monthlyWageCents: capCents + 1 },
      { seniorityYears: 21, severanceBasisCents: capCents, severanceCents: 12 * capCents }
    ],
    [
      "overtime from the minimum wage, leave from the wage itself",
      { monthlyWageCents: 200_000, weekdayOvertimeHours: 10, unusedAnnualLeaveDays: 1 },
      { hourlyWageCents: 1_460, overtimeCents: 21_900, dailyWageCents: 9_195, annualLeaveCents: 18_390 }
    ],
    [
      "half a cent rounded up",
      { terminationType: "layoff", monthlyWageCents: 300_333, terminationDate: "2020-03-16" },
      { severanceCents: 150_167 }
    ],
    [
      "severance from the minimum wage at least",
      { terminationType: "layoff", monthlyWageCents: 200_000 },
      { severanceBasisCents: 254_000, severanceCents: 6 * 254_000 }
    ],
    [
      "half a cent of 2.3 hours rounded up too",
      { monthlyWageCents: 509_865, weekdayOvertimeHours: 2.3 },
      { hourlyWageCents: 2930, overtimeCents: 10_109 }
    ],
    [
      "not a cent too much at the largest wage",
      { monthlyWageCents: 9_000_000_000_000, restDayOvertimeHours: 93.88, holidayOvertimeHours: 10.812 },
      { hourlyWageCents: 51_724_137_931, overtimeCents: 11_389_448_275_854 }
    ],
    ["no double wage for the first month", { unsignedContractMonths: 1 }, { unsignedContractClaimMonths: 0 }],
    ["double wages for a year at most", { unsignedContractMonths: 13 }, { unsignedContractClaimMonths: 11 }],
    [
      "no debt for overtime that was overpaid",
      { weekdayOvertimeHours: 1, paidOvertimeCents: 1_000_000 },
      { overtimeCents: 0, totalCents: 0 }
    ]
  ])("%s", (_, input, expected) => {
    expect(calculateCompensation({ ...TEN_THOUSAND, ...input })).toMatchObject(expected)
  })

  it.each<[string, Partial<CompensationInput>]>([
    ["社平工资必须是正整数分", { parameters: { ...DEFAULT_REGION_PARAMS, avgMonthlyWageCents: 0 } }],
    ["月计薪日无效", { parameters: { ...DEFAULT_REGION_PARAMS, payDaysPerMonth: 0 } }],
    ["月工资不能为负数", { monthlyWageCents: -1 }],
    ["月工资必须是正整数分", { monthlyWageCents: 0, employmentDate: "" }],
    ["日期格式必须为 YYYY-MM-DD", { employmentDate: "2020-3-15" }],
    ["日期无效", { terminationDate: "2025-02-30" }],
    ["离职日期不能早于入职日期", { terminationDate: "2020-03-14" }],
    ["未签合同月数必须是整数", { unsignedContractMonths: 1.5 }],
    ["平日加班小时不能为负数", { weekdayOvertimeHours: -1, unusedAnnualLeaveDays: -1 }],
    ["拖欠工资必须是整数分", { unpaidWagesCents: 0.5 }],
    ["计算结果超出支持范围", { weekdayOvertimeHours: 1e300 }]
  ])("refuses: %s", (message, input) => {
    expect(() => calculateCompensation({ ...TEN_THOUSAND, ...input })).toThrow(message)
  })
})

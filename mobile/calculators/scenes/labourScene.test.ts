import { beforeEach, expect, it, vi } from "vitest"
import { DEFAULT_LABOR_FORM, type LaborForm, labourScene } from "./labourScene"

const TEN_THOUSAND: LaborForm = {
  ...DEFAULT_LABOR_FORM,
  employmentDate: "2020-03-15",
  terminationDate: "2025-09-20",
  monthlyWage: "10000"
}

// On this day the built-in wage figures are still the latest.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31) })
  return () => vi.useRealTimers()
})

const resultOf = (changes: Partial<LaborForm>) => {
  const outcome = labourScene.calculate({ ...TEN_THOUSAND, ...changes })
  if (!outcome.ok) throw new Error(outcome.error)
  return outcome.result
}

it.each<[string, Partial<LaborForm>, string, ReadonlyArray<string>]>([
  [
    "6年工龄/月薪10000/违法解除",
    {},
    "¥120,000.00",
    [
      "工龄 5 年 6 个月 → 折算 6 个月工资",
      "经济补偿计算基数 ¥10,000.00",
      "6 × ¥10,000.00 × 2 = 违法解除赔偿金 ¥120,000.00 ·《劳动合同法》第 48、87 条"
    ]
  ],
  [
    "6年工龄/月薪10000/公司依《劳动合同法》第 40 条解除",
    {
      terminationType: "article40",
      noNotice: true,
      unsignedMonths: "5",
      weekdayHours: "10",
      restDayHours: "7",
      holidayHours: "3",
      paidOvertime: "500",
      unusedLeave: "4",
      unpaidWages: "2,000"
    },
    "¥117,362.02",
    [
      "工龄 5 年 6 个月 → 折算 6 个月工资",
      "经济补偿计算基数 ¥10,000.00",
      "6 × ¥10,000.00 = 经济补偿金 ¥60,000.00 ·《劳动合同法》第 46、47 条",
      "未提前 30 天通知：代通知金 ¥10,000.00 ·《劳动合同法》第 40 条、《劳动合同法实施条例》第 20 条（此处按所填平均工资计算；依法应按上一个月工资，不同时请核对）",
      "未签合同可主张 4 个月差额 × ¥10,000.00 = ¥40,000.00 ·《劳动合同法》第 82 条",
      "小时工资 ¥57.47，按 1.5 / 2 / 3 倍计算并扣除已付 = ¥1,683.86 ·《劳动法》第 44 条",
      "未休年休假 4 天 × 日工资 ¥459.77 × 200% = ¥3,678.16 ·《企业职工带薪年休假实施办法》第 10、11 条",
      "拖欠工资 ¥2,000.00 ·《劳动法》第 50 条"
    ]
  ],
  [
    "5.5年工龄/月薪10000/劳动者主动离职",
    { terminationType: "voluntary", noNotice: true, terminationDate: "2025-09-14" },
    "¥0.00",
    [
      "工龄 5 年 5 个月 → 折算 5.5 个月工资",
      "经济补偿计算基数 ¥10,000.00",
      "当前解除情形及加项未产生可计金额"
    ]
  ],
  [
    "21年工龄/月薪40000/协商一致，由公司提出",
    {
      terminationType: "mutualByCompany",
      monthlyWage: "40000",
      employmentDate: "2005-01-01",
      terminationDate: "2025-09-01"
    },
    "¥436,176.00",
    [
      "工龄 20 年 8 个月 → 折算 21 个月工资",
      "经济补偿计算基数 ¥36,348.00（社平工资 3 倍封顶）",
      "12 × ¥36,348.00 = 经济补偿金 ¥436,176.00 ·《劳动合同法》第 46、47 条"
    ]
  ],
  [
    "6年工龄/月薪2000/违法解除",
    { monthlyWage: "2000" },
    "¥30,480.00",
    [
      "工龄 5 年 6 个月 → 折算 6 个月工资",
      "经济补偿计算基数 ¥2,540.00（月工资低于最低工资，按最低工资计算 ·《劳动合同法实施条例》第 27 条）",
      "6 × ¥2,540.00 × 2 = 违法解除赔偿金 ¥30,480.00 ·《劳动合同法》第 48、87 条"
    ]
  ]
])("%s", (summary, changes, primary, steps) => {
  expect(resultOf(changes)).toMatchObject({ primary, summary, steps })
})

it.each<[string, Partial<LaborForm>, string, string | undefined]>([
  [
    "half a year that the last day completes",
    { terminationType: "mutualByCompany", employmentDate: "2024-01-01", terminationDate: "2026-06-30" },
    "¥25,000.00",
    "计入离职当日，经济补偿金为 ¥30,000.00：工龄折算 3 个月工资（《劳动合同法》第四十七条）"
  ],
  [
    "the same after an unlawful termination",
    { employmentDate: "2024-01-01", terminationDate: "2026-06-30" },
    "¥50,000.00",
    "计入离职当日，违法解除赔偿金为 ¥60,000.00：工龄折算 3 个月工资（《劳动合同法》第四十七条）"
  ],
  [
    "three years to the day",
    { terminationType: "layoff", employmentDate: "2023-01-01", terminationDate: "2025-12-31" },
    "¥30,000.00",
    undefined
  ],
  [
    "a whole year from 29 February",
    { terminationType: "layoff", employmentDate: "2024-02-29", terminationDate: "2025-02-28" },
    "¥10,000.00",
    undefined
  ],
  [
    "half a year that lacks a day in a shorter month",
    { terminationType: "layoff", employmentDate: "2023-03-31", terminationDate: "2023-09-29" },
    "¥5,000.00",
    undefined
  ],
  [
    "years before the law, and severance",
    { terminationType: "companyNonRenewal", employmentDate: "2000-01-01", terminationDate: "2026-12-31" },
    "¥270,000.00",
    "经济补偿金自 2008-01-01 起算为 ¥190,000.00，此前的年限按当时规定另计（《劳动合同法》第九十七条第三款）"
  ],
  [
    "years before the law, which count after an unlawful termination",
    { employmentDate: "2000-01-01", terminationDate: "2026-12-31" },
    "¥540,000.00",
    undefined
  ]
])("warns of other years of service: %s", (_, changes, primary, warning) => {
  const result = resultOf(changes)
  expect([result.primary, result.warning]).toEqual([primary, warning])
})

it("names its figures, and says when the user replaced them", () => {
  const builtIn =
    "北京市 2026-08 · 社平工资 ¥12,116.00 · 最低工资 ¥2,540.00 · 21.75 计薪日 · 来源：北京人社局历年全口径平均工资页、2025-07 最低工资调整通告"
  expect(resultOf({ avgMonthlyWage: "12,116.00" }).parameterVersion).toBe(builtIn)
  expect(resultOf({ avgMonthlyWage: "13000" }).parameterVersion).toBe(
    `${builtIn.replace("¥12,116.00", "¥13,000.00")}（含手填覆盖）`
  )
})

const OTHER_YEAR = (ended: number) =>
  `带入的是北京 2025 年度的社平工资，${ended} 年离职的应按 ${ended - 1} 年度的填写（《劳动合同法》第四十七条）`

it.each<[string, Partial<LaborForm>, string | undefined, Date?]>([
  ["in the year of the figures", { terminationDate: "2026-09-20", monthlyWage: "50000" }, undefined],
  ["the same, a year later", { terminationDate: "2026-09-20" }, undefined, new Date(2027, 7, 1)],
  ["before there are others", { terminationDate: "2027-03-20" }, undefined, new Date(2027, 3, 1)],
  ["once there are others", { terminationDate: "2027-03-20" }, OTHER_YEAR(2027), new Date(2027, 7, 1)],
  ["earlier, with a wage that was limited then", { monthlyWage: "36000" }, OTHER_YEAR(2025)],
  ["earlier, with figures of one's own", { monthlyWage: "36000", avgMonthlyWage: "11937" }, undefined]
])("the wages that are filled in fit an employment that ended %s", (_, changes, warning, now) => {
  if (now) vi.setSystemTime(now)
  expect(resultOf(changes).warning).toBe(warning)
})

it.each<[string, Partial<LaborForm>]>([
  ["金额格式不正确", { monthlyWage: "", unsignedMonths: "1.5" }],
  ["金额超出支持范围", { monthlyWage: "0" }],
  ["“年20万”不是每月的金额", { monthlyWage: "年20万" }],
  ["“5000元/月”不是总额", { unpaidWages: "5000元/月" }],
  ["“每月5000元”不是总额", { unpaidWages: "每月5000元" }],
  ["“500元/月”不是总额", { paidOvertime: "500元/月" }],
  ["未签合同月数格式不正确", { unsignedMonths: "1.5" }],
  ["工作日加班时数格式不正确", { weekdayHours: "." }],
  ["离职日期不能早于入职日期", { terminationDate: "2020-03-14" }]
])("refuses: %s", (error, changes) => {
  expect(labourScene.calculate({ ...TEN_THOUSAND, ...changes })).toEqual({ ok: false, error })
})

it("says that parts of a day of leave are not paid", () => {
  const hints = (unusedLeave: string) => labourScene.fieldHints({ ...TEN_THOUSAND, unusedLeave })
  expect(hints("2.5")["unusedLeave"]?.text).toContain("第十二条")
  expect(hints("2")).not.toHaveProperty("unusedLeave")
})

it("shows the length of service before any wage is typed", () => {
  const text = "工龄 5 年 6 个月 → 折算 6 个月工资"
  expect(labourScene.fieldHints({ ...TEN_THOUSAND, monthlyWage: "" })).toEqual({
    seniorityPreview: { text, tone: "info" }
  })
  expect(labourScene.fieldHints({ ...TEN_THOUSAND, terminationDate: "2020-03-14" })).toEqual({})
})

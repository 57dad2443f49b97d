import { expect, it } from "vitest"
import { calculateWithDetail, DEFAULT_DEADLINE_FORM, deadlineScene } from "./deadlineScene"

it("explains a deadline that moved off a holiday", () => {
  const outcome = deadlineScene.calculate({ ...DEFAULT_DEADLINE_FORM, deadlineBase: "2026-09-16" })
  expect(outcome).toEqual({
    ok: true,
    result: {
      primary: "2026-10-08",
      summary: "判决上诉期/2026-09-16起算（已顺延）",
      steps: [
        "基准日 2026-09-16 + 15 日 = 2026-10-01",
        "2026-10-01 为国庆节（法定节假日），顺延至 2026-10-08",
        "期间届满的最后一日是法定休假日（含周末公休日与法定节假日，调休上班日按工作日计）的，顺延至其后第一个工作日；法定节假日表目前只含 2026、2027 年，其他年份仅按周末顺延。起算点与具体期限请结合送达及法院通知核对。"
      ],
      legalBasis: ["《民事诉讼法》第一百七十一条；《民事诉讼法》第八十五条第三款"],
      parameterVersion:
        "法规条文核对日期 2026-08-30 · 节假日表：2026 年国办发明电〔2025〕7号、2027 年国办发明电〔2026〕10号"
    }
  })
})

it("says from which event a period runs, and nothing where only days are counted", () => {
  const hints = (more: object) => deadlineScene.fieldHints({ ...DEFAULT_DEADLINE_FORM, ...more })
  expect(hints({ deadlinePreset: "retrial" })["deadlineBase"]?.text).toBe("判决、裁定发生法律效力之日")
  expect(hints({})["deadlineBase"]?.text).toBe("判决书送达之日；刑事判决的上诉期为 10 日")
  expect(hints({ dateKind: "days" })).toEqual({})
})

it.each([
  ["2027-12-21", "2028-01-05", ""],
  // 2025-10-11 is a Saturday on which people worked.
  ["2025-09-26", "2025-10-13", "：2025-10-11、2025-10-12 若为调休上班日，则当日届满"]
])("warns when the year's holidays are not known, from %s", (deadlineBase, primary, worked) => {
  expect(deadlineScene.calculate({ ...DEFAULT_DEADLINE_FORM, deadlineBase })).toMatchObject({
    result: { primary, warning: `该年份法定节假日表未内置，仅按周末顺延，请核对${worked}` }
  })
})

it("hands the whole deadline to callers that remind", () => {
  const form = { ...DEFAULT_DEADLINE_FORM, deadlineBase: "2026-09-16", today: "2026-10-10" }
  expect(calculateWithDetail(form)).toMatchObject({
    deadlineResult: { firstDay: "2026-09-17", overdueDays: 2, reminderOffsets: [10_080, 4320, 1440, 0] }
  })
})

it.each([
  ["2026-01-31", false, true, "30 天", "2026-01-01 至 2026-01-31（不含起始日、含结束日）= 30 天"],
  ["2026-01-31", true, true, "31 天", "2026-01-01 至 2026-01-31（含起始日、含结束日）= 31 天"],
  ["2026-01-31", false, false, "29 天", "2026-01-01 至 2026-01-31（不含起始日、不含结束日）= 29 天"],
  ["2026-01-01", true, false, "0 天", "2026-01-01 至 2026-01-01（含起始日、不含结束日）= 0 天"],
  ["2026-01-01", false, false, "0 天", "2026-01-01 至 2026-01-01（不含起始日、不含结束日）= 0 天"]
])("counts the days to %s (%s, %s)", (deadlineEnd, includeDateStart, includeDateEnd, primary, step) => {
  const form = { ...DEFAULT_DEADLINE_FORM, dateKind: "days", deadlineBase: "2026-01-01" } as const
  expect(deadlineScene.calculate({ ...form, deadlineEnd, includeDateStart, includeDateEnd })).toMatchObject({
    result: { primary, steps: [step] }
  })
})

it.each([
  ["preset", "", "", "请选择基准日"],
  ["days", "", "", "请选择起始日期"],
  ["days", "2026-02-30", "", "起始日期无效"],
  ["days", "2026-02-01", "", "请选择结束日期"],
  ["days", "2026-02-01", "2026-01-31", "结束日期不能早于起始日期"]
] as const)("%s from %j to %j says %s", (dateKind, deadlineBase, deadlineEnd, error) => {
  const form = { ...DEFAULT_DEADLINE_FORM, dateKind, deadlineBase, deadlineEnd }
  expect(deadlineScene.calculate(form)).toEqual({ ok: false, error })
})

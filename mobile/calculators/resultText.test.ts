import { expect, it } from "vitest"
import { buildAskText, buildResultText, describeInputs } from "./resultText"
import { defaultForm } from "./sceneRegistry"

const result = {
  primary: "甲 ¥1.00；乙 ¥2.00",
  summary: "摘要",
  steps: [],
  legalBasis: [],
  parameterVersion: "版本"
}

it("leaves out of a copied result what it does not have", () => {
  expect(buildResultText("marital", result)).toBe(
    "【离婚财产分割】摘要\n结果：甲 ¥1.00；乙 ¥2.00\n参数版本：版本"
  )
})

it("carries the warning, the steps and the basis to whoever reads them", () => {
  const full = { ...result, warning: "请核对\n未含丧葬费", steps: ["一", "二"], legalBasis: ["法"] }
  const form = { ...defaultForm("court"), claimAmount: "12,000" }
  expect(buildAskText("court", form, full).split("\n")).toEqual([
    "我用手机计算器算了「诉讼费」，请帮我核对这个结果，并说明依据是否适用。",
    "",
    "输入：",
    "- 案件类型：财产案件",
    "- 诉讼标的额：¥12000",
    "- 减半情形：不减半",
    "",
    "结果：甲 ¥1.00；乙 ¥2.00",
    "注意：请核对",
    "注意：未含丧葬费",
    "计算过程：",
    "1. 一",
    "2. 二",
    "法律依据：",
    "- 法",
    "参数版本：版本"
  ])
})

it("describes dates, numbers with their unit, switches and lists as the user sees them", () => {
  const days = { ...defaultForm("deadline"), dateKind: "days", deadlineBase: "2026-03-05" }
  expect(describeInputs("deadline", days)).toEqual([
    "计算方式：日期天数",
    "起始日期：2026年3月5日",
    "计入起始日：否",
    "计入结束日：是"
  ])
  const injury = { ...defaultForm("workInjury"), injuryPaidLeaveMonths: "18个月" }
  expect(describeInputs("workInjury", injury)).toContain("停工留薪期：18月")
  const rows = [
    { id: 1, name: "房产", amount: "1,000", allocation: "partyA" },
    { id: 2, name: "车", amount: "", allocation: "split" }
  ]
  expect(describeInputs("marital", { ...defaultForm("marital"), maritalAssets: rows })).toEqual([
    "甲方分得比例：50%",
    "共同财产：房产 ¥1000 全部归甲方；车 按比例分割"
  ])
})

import { expect, it } from "vitest"
import { resultBarModel, valueSizeFor } from "./resultBar"
import type { CalculatorForm, CalculatorSceneId, ResultBarModel } from "./scene"
import { defaultForm } from "./sceneRegistry"

it.each<[string, CalculatorSceneId, CalculatorForm, ResultBarModel]>([
  [
    "names three missing fields",
    "labor",
    { noNotice: true },
    { state: "incomplete", text: "填完入职日期、离职日期、月工资后出结果" }
  ],
  [
    "shortens a longer list",
    "labor",
    { avgMonthlyWage: " " },
    { state: "incomplete", text: "填完入职日期、离职日期、月工资等后出结果" }
  ],
  [
    "names a single missing field",
    "court",
    { courtReduction: "simple" },
    { state: "incomplete", text: "填完诉讼标的额后出结果" }
  ],
  [
    "shows an error once nothing is missing",
    "court",
    { claimAmount: "0" },
    { state: "error", text: "金额超出支持范围" }
  ],
  [
    "says which of several amounts is wrong",
    "traffic",
    { trafficAge: "35", trafficDisabilityCoefficient: "10", trafficMedical: "800", trafficMental: "1亿2000" },
    { state: "error", text: "精神损害抚慰金：金额格式不正确" }
  ],
  [
    "says in which row of a list",
    "marital",
    {
      maritalAssets: [
        { id: 1, name: "房产", amount: "1", allocation: "split" },
        { id: 4, name: "车", amount: "0", allocation: "split" }
      ]
    },
    { state: "error", text: "资产 2：金额超出支持范围" }
  ],
  [
    "shows a result although required fields are blank",
    "interest",
    { interestKind: "penalty", interestBase: "1" },
    { state: "ready", label: "违约金", value: "¥0.00", valueSize: "large" }
  ],
  [
    "calls interest by its name",
    "interest",
    { interestBase: "1", interestStart: "2026-01-01", interestEnd: "2026-01-01" },
    { state: "ready", label: "利息", value: "¥0.00", valueSize: "large" }
  ],
  [
    "calls days between two dates by theirs",
    "deadline",
    { dateKind: "days", deadlineBase: "2026-01-01", deadlineEnd: "2026-01-03" },
    { state: "ready", label: "相隔天数", value: "2 天", valueSize: "large" }
  ],
  [
    "shows how sure a deadline is",
    "deadline",
    { deadlineBase: "2027-12-21" },
    {
      state: "ready",
      label: "届满日",
      value: "2028-01-05",
      valueSize: "large",
      warning: "该年份法定节假日表未内置，仅按周末顺延，请核对"
    }
  ],
  [
    "takes a row without an amount for unfinished",
    "marital",
    { maritalAssets: [{ id: 1, name: "房产", amount: "", allocation: "split" }] },
    { state: "incomplete", text: "填完清单里的名称和金额后出结果" }
  ],
  [
    "takes a row without a name for unfinished",
    "marital",
    { maritalAssets: [{ id: 1, name: "", amount: "1,000,000", allocation: "split" }] },
    { state: "incomplete", text: "填完清单里的名称和金额后出结果" }
  ],
  [
    "sets two values side by side",
    "marital",
    { maritalAssets: [{ id: 1, name: "房产", amount: "1,000,000", allocation: "split" }] },
    {
      state: "ready",
      label: "分割结果",
      value: "甲方净额 ¥500,000.00  乙方净额 ¥500,000.00",
      valueSize: "small"
    }
  ]
])("%s", (_, scene, filledIn, model) => {
  expect(resultBarModel(scene, { ...defaultForm(scene), ...filledIn })).toEqual(model)
})

it("makes room for longer values", () => {
  const sizes = [12, 13, 24, 25].map((length) => valueSizeFor("1".repeat(length)))
  expect(sizes).toEqual(["large", "medium", "medium", "small"])
})

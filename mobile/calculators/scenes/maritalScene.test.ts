import { expect, it } from "vitest"
import { allocate } from "../rules/maritalProperty"
import { changeList, listItems } from "../sceneRegistry"
import { DEFAULT_MARITAL_FORM, type MaritalForm, maritalScene } from "./maritalScene"

const house = { id: 1, name: "房产", amount: "100,000", allocation: "split" } as const
const car = { id: 2, name: "车", amount: "30000", allocation: "partyB" } as const
const loan = { id: 1, name: "房贷", amount: "20000", allocation: "partyA" } as const
const carLoan = { id: 2, name: "车贷", amount: "10000", allocation: "split" } as const

const calculate = (changes: Partial<MaritalForm>) =>
  maritalScene.calculate({ ...DEFAULT_MARITAL_FORM, ...changes })

it("divides assets and debts by share or gives them to one party, and only lists what is personal", () => {
  const outcome = calculate({
    maritalPercentage: "60",
    maritalAssets: [house, car],
    maritalDebts: [loan, carLoan],
    personalProperty: [{ id: 1, name: "婚前存款", amount: "5000", owner: "partyB" }]
  })
  expect(outcome).toMatchObject({
    result: {
      primary: "甲方净额 ¥34,000.00；乙方净额 ¥66,000.00",
      summary: "共同财产2项/债务2项/60对40分割",
      steps: [
        "共同财产「房产」60/40 分割：甲方 ¥60,000.00，乙方 ¥40,000.00",
        "共同财产「车」归乙方：甲方 ¥0.00，乙方 ¥30,000.00",
        "共同债务「房贷」归甲方：甲方承担 ¥20,000.00，乙方承担 ¥0.00",
        "共同债务「车贷」60/40 分割：甲方承担 ¥6,000.00，乙方承担 ¥4,000.00",
        "个人财产「婚前存款」归乙方，仅列示、不参与分割：¥5,000.00",
        "甲方：共同财产 ¥60,000.00 - 共同债务 ¥26,000.00 = ¥34,000.00",
        "乙方：共同财产 ¥70,000.00 - 共同债务 ¥4,000.00 = ¥66,000.00",
        "结果仅为按输入比例的算术测算，实际分割以协议或裁判为准；本工具不自动判断财产性质。"
      ]
    }
  })
})

it("shows debts above assets as a negative balance", () => {
  const outcome = calculate({ maritalAssets: [], maritalDebts: [{ ...loan, amount: "250000" }] })
  expect(outcome).toMatchObject({ result: { primary: "甲方净额 -¥250,000.00；乙方净额 ¥0.00" } })
  expect(outcome.ok && outcome.result.steps).toContain(
    "甲方：共同财产 ¥0.00 - 共同债务 ¥250,000.00 = -¥250,000.00"
  )
})

it.each([
  ["a blank share", " ", "甲方净额 ¥0.00；乙方净额 ¥100,000.00", "0对100"],
  ["a share of all", "100", "甲方净额 ¥100,000.00；乙方净额 ¥0.00", "100对0"]
])("reads %s as the number it counts with", (_, maritalPercentage, primary, shares) => {
  expect(calculate({ maritalPercentage, maritalAssets: [house] })).toMatchObject({
    result: { primary, summary: `共同财产1项/债务0项/${shares}分割` }
  })
})

it.each([
  [1, 50, 1, 0],
  [100, 33, 33, 67],
  [Number.MAX_SAFE_INTEGER, 50, 4_503_599_627_370_496, 4_503_599_627_370_495]
])("splits %d cents at %d%% without losing one", (cents, percentage, partyACents, partyBCents) => {
  const item = { name: "现金", cents, allocation: "split" } as const
  expect(allocate(item, percentage)).toMatchObject({ partyACents, partyBCents })
})

it.each<[string, Partial<MaritalForm>, string]>([
  ["an empty row", {}, "金额格式不正确"],
  ["a row without a name", { maritalAssets: [{ ...house, name: " " }] }, "清单项目名称不能为空"],
  [
    "a personal row without a name",
    { maritalAssets: [], personalProperty: [{ id: 1, name: "", amount: "1", owner: "partyA" }] },
    "个人财产名称不能为空"
  ],
  ["a broken share", { maritalAssets: [house], maritalPercentage: "50.5" }, "甲方分割比例格式不正确"],
  [
    "a share above all",
    { maritalAssets: [house], maritalPercentage: "101" },
    "分割比例必须是 0 至 100 的整数"
  ]
])("%s gives no result", (_, changes, error) => {
  expect(calculate(changes)).toEqual({ ok: false, error })
})

it("numbers a new row above all others", () => {
  const form = { ...DEFAULT_MARITAL_FORM, maritalDebts: [loan, { ...loan, id: 3 }] }
  const { maritalDebts } = changeList(form, { op: "add", list: "maritalDebts" })
  expect(listItems(maritalDebts, "maritalDebts").map(({ id }) => id)).toEqual([1, 3, 4])
})

import { describe, expect, it } from "vitest"
import { resultBarModel } from "./resultBar"
import type { CalculatorForm, CalculatorSceneId } from "./scene"
import {
  CALCULATOR_SCENES,
  changeField,
  changeList,
  defaultForm,
  hintsFor,
  hintsForField,
  isCalculatorScene,
  isPristine,
  LIST_SPECS,
  listItems,
  sceneLabel,
  visibleFieldKeys,
  visibleSections
} from "./sceneRegistry"
import { INTEREST_BASIS_OPTIONS } from "./scenes/interestScene"

describe.each(CALCULATOR_SCENES)("scene $id", ({ id }) => {
  it("lays out every field that it shows, once, and begins with a value for each", () => {
    const form = defaultForm(id)
    const keys = visibleSections(id, form).flatMap(({ fields }) => fields.map(({ key }) => key))
    expect(new Set(keys)).toEqual(new Set(visibleFieldKeys(id, form)))
    expect(keys).toHaveLength(new Set(keys).size)
    expect(Object.keys(form)).toEqual(expect.arrayContaining(keys))
  })

  it("begins untouched, and waits", () => {
    const form = defaultForm(id)
    expect(isPristine(id, form)).toBe(true)
    expect(resultBarModel(id, form)).toEqual({ state: "empty", text: "填写后实时出结果" })
  })
})

it("knows its scenes from other texts", () => {
  expect(["court", "unknown", "toString"].map(isCalculatorScene)).toEqual([true, false, false])
  expect([sceneLabel("court"), sceneLabel("unknown")]).toEqual(["诉讼费", "unknown"])
})

it("begins every form with rows of its own", () => {
  const [first, second] = [defaultForm("marital"), defaultForm("marital")]
  expect(first["maritalAssets"]).toEqual([{ id: 1, name: "", amount: "", allocation: "split" }])
  expect((first["maritalAssets"] as ReadonlyArray<object>)[0]).not.toBe(
    (second["maritalAssets"] as ReadonlyArray<object>)[0]
  )
})

describe("edits", () => {
  it("give a new form and leave the old one and the default alone", () => {
    const before = defaultForm("marital")
    const after = changeList(before, {
      op: "update",
      list: "maritalAssets",
      id: 1,
      field: "name",
      value: "房产"
    })
    expect(listItems(after["maritalAssets"], "maritalAssets")).toEqual([
      { id: 1, values: { name: "房产", amount: "", allocation: "split" } }
    ])
    expect(isPristine("marital", before)).toBe(true)
    expect(isPristine("marital", after)).toBe(false)
  })

  it.each(Object.keys(LIST_SPECS) as Array<keyof typeof LIST_SPECS>)(
    "a row added to %s and taken away leaves no trace",
    (list) => {
      const scene = list === "trafficDependents" ? "traffic" : "marital"
      const form = defaultForm(scene)
      const added = changeList(form, { op: "add", list })
      const id = listItems(added[list], list).at(-1)?.id ?? Number.NaN
      expect(listItems(added[list], list)).toHaveLength(listItems(form[list], list).length + 1)
      expect(isPristine(scene, changeList(added, { op: "remove", list, id }))).toBe(true)
    }
  )

  it("keep as a number what is a number", () => {
    const shorterYear = INTEREST_BASIS_OPTIONS.find(({ label }) => label === "360 天")!.value
    const changed = changeField("interest", defaultForm("interest"), "interestBasis", String(shorterYear))
    expect(changed["interestBasis"]).toBe(360)
    expect(isPristine("interest", { ...defaultForm("interest"), interestBasis: "365" })).toBe(false)
  })

  it("fill in a region's figures again when the region is chosen again", () => {
    const begun = defaultForm("traffic")
    const typed = changeField("traffic", begun, "trafficIncome", "1")
    expect(typed).toMatchObject({ trafficIncome: "1", trafficIncomeAuto: false })
    expect(changeField("traffic", typed, "trafficRegion", "beijing")).toEqual(begun)
  })
})

describe("what shows", () => {
  it.each<[CalculatorSceneId, CalculatorForm, object]>([
    [
      "interest",
      { interestKind: "penalty" },
      { 基本情况: ["计算方式", "本金/基数", "每日万分比", "逾期天数"] }
    ],
    [
      "interest",
      { rateMode: "custom" },
      {
        基本情况: ["计算方式", "本金/基数", "起息日期", "截止日期"],
        利率: ["利率依据", "年利率", "年天数"]
      }
    ],
    ["deadline", {}, { 基本情况: ["计算方式", "期限类型", "基准日"] }],
    [
      "deadline",
      { dateKind: "days" },
      { 基本情况: ["计算方式", "起始日期", "结束日期"], 计入规则: ["计入起始日", "计入结束日"] }
    ]
  ])("in %s with %j", (scene, chosen, expected) => {
    const sections = visibleSections(scene, { ...defaultForm(scene), ...chosen })
    const labels = sections.map(({ title, fields }) => [title, fields.map(({ label }) => label)])
    expect(Object.fromEntries(labels)).toEqual(expected)
  })

  it("includes the hints that a row asks for beside its own", () => {
    const form = { ...defaultForm("interest"), interestStart: "2026-01-01", interestEnd: "2026-01-31" }
    const end = visibleSections("interest", form)[0]?.fields.find(({ key }) => key === "interestEnd")
    expect(end && hintsForField(end, hintsFor("interest", form))).toEqual([
      { text: "本次计息 30 天", tone: "info" }
    ])
  })
})

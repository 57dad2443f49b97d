import { expect, it } from "vitest"
import { PRACTICE_CATEGORIES, PRACTICE_PROMPTS, promptsOf } from "./practicePrompts"
import { fillPracticeTemplate, openedSlotValues, resolveSlotValues } from "./practiceTemplate"

it.each([
  ["every place of a blank", "[甲]和[甲]", " 林知夏 ", "林知夏和林知夏"],
  ["a name as text, whatever it looks like", "见 [甲]", "$& $1", "见 $& $1"],
  ["nothing where there is no value", "[乙] []", "林知夏", "[乙] []"],
  ["nothing where the value is blank", "[甲]", "  ", "[甲]"]
])("a template fills %s", (_, template, value, expected) => {
  expect(fillPracticeTemplate(template, new Map([["甲", value]]))).toBe(expected)
})

it("a field that was emptied counts as it was proposed", () => {
  const prompt = PRACTICE_PROMPTS.find(({ id }) => id === "p-wechat")!
  const written = new Map([...openedSlotValues(prompt, "周砚秋案"), ["案名", " "], ["事项", "开庭时间"]])
  const sent = (title: string | null) =>
    fillPracticeTemplate(prompt.template, resolveSlotValues(prompt, written, title, "2026-12-25"))
  expect(sent("周砚秋案")).toMatch(/^就 周砚秋案 的 开庭时间，/)
  expect(sent(null)).toMatch(/^就 当前在办案 的 开庭时间，/)
})

it.each([
  ["", "2026年12月25日"],
  ["昨天", "2026年12月24日"],
  ["元旦", "元旦"]
])("a day that is written as %j means the same when it is read later", (written, sent) => {
  const prompt = PRACTICE_PROMPTS.find(({ id }) => id === "p-deadline")!
  const values = resolveSlotValues(prompt, new Map([["日期", written]]), null, "2026-12-25")
  expect(values.get("日期")).toBe(sent)
})

it("every blank of every template has its field, and every category its template", () => {
  for (const { slots, template } of PRACTICE_PROMPTS) {
    const blanks = [...template.matchAll(/\[([^\]]+)\]/g)].map(([, key]) => key)
    expect(slots.map(({ key }) => key)).toEqual(blanks)
  }
  expect(PRACTICE_CATEGORIES.map((category) => promptsOf(category).length)).toEqual([7, 1, 1, 1, 1, 1, 1, 1])
})

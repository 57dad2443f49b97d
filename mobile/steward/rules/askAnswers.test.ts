import { expect, it } from "vitest"
import {
  type AskStep,
  askSteps,
  asksForText,
  isAnswered,
  NO_ANSWER,
  sentAnswer,
  shouldUseStewardCapsuleLayout,
  withOption,
  withText
} from "./askAnswers"

const option = (id: string, label = id) => ({ id, label, hint: null })

const step = (id: string, fields: Partial<AskStep> = {}): AskStep => ({
  id,
  title: null,
  prompt: id,
  multiSelect: false,
  allowOther: true,
  options: [option("x"), option("y"), option("other")],
  ...fields
})

/** What the lawyer does on a step: a number is a tap, a text is typed. */
const after = (at: AskStep, ...acts: ReadonlyArray<number | string>) =>
  acts.reduce(
    (answer, act) => (typeof act === "number" ? withOption(at, answer, act) : withText(at, answer, act)),
    NO_ANSWER
  )

const [one, many] = [step("one"), step("many", { multiSelect: true })]

it.each([
  ["a tap", one, [1], { optionIds: ["y"], text: null }],
  ["own words in place of a tap", one, [0, " 补充 "], { optionIds: [], text: "补充" }],
  ["own words where several count", many, [1, 0, 1, "补充"], { optionIds: ["x"], text: "补充" }],
  [
    "names where ids repeat",
    { ...many, options: [option("x", "上诉"), option("x", "不上诉"), option("y")] },
    [1, 2, "下周"],
    { optionIds: ["y"], text: "不上诉\n下周" }
  ]
] as const)("one question is answered with %s", (_, at, acts, expected) => {
  expect(sentAnswer([at], [after(at, ...acts)])).toEqual(expected)
})

it.each([
  ["ask_single", { multiSelect: false, allowOther: false }],
  ["ask_multi", { multiSelect: true, allowOther: false }],
  ["ask_fill", { multiSelect: false, allowOther: true }]
] as const)("a card of the kind %s asks for %j", (kind, expected) => {
  const ask = { kind, question: "哪一天？", options: [option("x")], allowFreeText: false }
  expect(askSteps(ask as never)).toMatchObject([{ prompt: "哪一天？", ...expected }])
})

it("what has no options is answered in words", () => {
  const ask = { kind: "ask_date", question: "哪一天？", options: [], allowFreeText: false }
  expect(askSteps(ask as never)).toMatchObject([{ allowOther: true }])
  expect(
    askSteps({ ...ask, questions: [step("q", { options: [], allowOther: false })] } as never)
  ).toMatchObject([{ allowOther: true }])
})

it("a run of questions is answered with one text", () => {
  const closed = step("closed", { allowOther: false })
  const answers = [after(one, 0, "我来写"), after(many, 1, 0, "补充"), after(closed, 2)]
  const steps = [one, many, closed, step("empty")]
  expect(sentAnswer(steps, answers)).toEqual({
    optionIds: [],
    text:
      "__veskora_multi_choice__:" +
      '[{"questionId":"one","optionIds":["other"],"otherText":"我来写"},' +
      '{"questionId":"many","optionIds":["y","x","other"],"otherText":"补充"},' +
      '{"questionId":"closed","optionIds":["other"]},{"questionId":"empty","optionIds":[]}]'
  })
})

it("the option for something else is no answer until it is said what", () => {
  expect(asksForText(one, 2)).toBe(true)
  expect(isAnswered(one, after(one, 2))).toBe(false)
  expect(isAnswered(one, after(one, 2, "我来写"))).toBe(true)
  expect(isAnswered(many, after(many, 0, 2))).toBe(false)
})

it.each([
  ["five short ones", ["a", "b", "c", "d", "一二三四五六七𠮷"].map((label) => option(label)), true],
  ["six", ["a", "b", "c", "d", "e", "f"].map((label) => option(label)), false],
  ["a long one", [option("一二三四五六七八九")], false],
  ["one that is explained", [{ ...option("a"), hint: "说明" }], false],
  ["none", [], false]
])("options stand side by side: %s", (_, options, expected) => {
  expect(shouldUseStewardCapsuleLayout(options)).toBe(expected)
})

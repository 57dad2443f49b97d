import { expect, it } from "vitest"
import type { ChoiceBlock } from "../kinds/choice"
import {
  CHOICE_OTHER_ID,
  choiceRecordText,
  type ChoiceSelection,
  formatChoiceReply,
  isChoiceQuestionComplete,
  parseChoiceReplyText,
  projectChoiceAnswers,
  summarizeChoiceLabels,
  toggleChoiceOption,
  updateChoiceOtherText
} from "./choiceAnswers"
import { computeChoiceFollowUps } from "./choiceFollowUps"

const question = (title: string, multiSelect: boolean) => ({
  title,
  prompt: "？",
  multiSelect,
  options: ["甲", "乙", "丙"].map((label) => ({ label, description: "", recommended: false }))
})
const single = question("路径", false)
const several = question("材料", true)
const asked = (...questions: ChoiceBlock["questions"]): ChoiceBlock => ({
  kind: "choice",
  reason: "？",
  questions
})

const pressed = (chosen: typeof single, ...ids: ReadonlyArray<string>) =>
  ids.reduce<ChoiceSelection | undefined>(
    (selection, id) => toggleChoiceOption(chosen, selection, id),
    undefined
  )!

it("holds one answer, or several in the order in which they were chosen", () => {
  expect(pressed(single, "o1", "o0", "o0").optionIds).toEqual(["o0"])
  expect(pressed(several, "o2", "o0", "o1", "o0").optionIds).toEqual(["o2", "o1"])
})

it("takes words of the user's own for an answer, and keeps them when they are put aside", () => {
  const written = updateChoiceOtherText(several, pressed(several, "o2"), " 工资条 ")
  const aside = toggleChoiceOption(several, written, CHOICE_OTHER_ID)
  expect([written, aside, toggleChoiceOption(several, aside, CHOICE_OTHER_ID)]).toEqual([
    { optionIds: ["o2", CHOICE_OTHER_ID], otherText: " 工资条 " },
    { optionIds: ["o2"], otherText: " 工资条 " },
    written
  ])
  expect(updateChoiceOtherText(single, pressed(single, "o1"), "x").optionIds).toEqual([CHOICE_OTHER_ID])
  expect(isChoiceQuestionComplete(updateChoiceOtherText(single, undefined, " "))).toBe(false)
})

it("sends a line for each question, and reads it back in any order", () => {
  const block = asked(single, several, several)
  const selections = [
    pressed(single, "o1"),
    updateChoiceOtherText(several, pressed(several, "o2", "o0"), "工资条")
  ]
  expect(projectChoiceAnswers(block, selections)).toBeNull()
  const answers = projectChoiceAnswers(block, [...selections, pressed(several, "o1")])
  const text = formatChoiceReply(answers!)
  expect(text).toBe("路径：乙\n材料：丙、甲、工资条\n材料：乙")
  expect(parseChoiceReplyText(block, text)).toEqual(answers)
  expect(parseChoiceReplyText(block, "补充\r\n 材料：丙、甲、工资条\r\n材料：乙\r\n路径： 乙")).toEqual(
    answers
  )
})

it.each(["路径：", "材料：乙", "就按你说的办"])("does not take %j for the answer", (text) => {
  expect(parseChoiceReplyText(asked(single), text)).toBeNull()
})

it("names two answers at most", () => {
  expect(
    [
      ["甲", "乙"],
      ["甲", "乙", "丙"]
    ].map(summarizeChoiceLabels)
  ).toEqual(["甲、乙", "甲、乙 等 3 项"])
})

it.each([
  ["names two of several options", several, pressed(several, "o0", "o1", "o2"), "甲、乙 等 3 项"],
  [
    "shows own words whole",
    single,
    updateChoiceOtherText(single, undefined, "保全、调解、起诉"),
    "保全、调解、起诉"
  ],
  [
    "shows own words whole that name the options",
    single,
    updateChoiceOtherText(single, undefined, "甲、乙、丙"),
    "甲、乙、丙"
  ],
  [
    "shows own words whole beside an option",
    several,
    updateChoiceOtherText(several, pressed(several, "o0"), "工资条、考勤"),
    "甲、工资条、考勤"
  ],
  [
    "shows all lines that were pasted",
    single,
    updateChoiceOtherText(single, undefined, "先保全\n再调解"),
    "先保全 再调解"
  ]
])("the record of a decision %s", (_, chosen, selection, record) => {
  const block = asked(chosen)
  const answers = parseChoiceReplyText(block, formatChoiceReply(projectChoiceAnswers(block, [selection])!))!
  expect(choiceRecordText(chosen, answers[0]!.labels)).toBe(record)
})

it("knows what the user said after a question, or is about to", () => {
  const say = (id: string, role: string, text = "") => ({ id, role, text })
  const feed = [
    say("a", "assistant", "```VESKORA:choice"),
    say("b", "assistant", "```veskora:choice"),
    say("c", "user", "甲"),
    say("d", "user", "乙"),
    say("e", "assistant", "无"),
    say("f", "assistant", "```veskora:choice")
  ]
  expect([...computeChoiceFollowUps(feed, [])]).toEqual([
    ["b", "甲"],
    ["a", "甲"]
  ])
  expect(computeChoiceFollowUps(feed, ["", "丙"]).get("f")).toBe("")
})

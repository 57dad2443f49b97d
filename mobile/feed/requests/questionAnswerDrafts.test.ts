import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { expect, it } from "vitest"
import { derivePendingRequests, type PendingQuestion } from "./pendingRequests"
import {
  buildPendingUserInputAnswers,
  isPendingUserInputOptionSelected,
  type PendingUserInputDraft,
  questionOptionValue,
  resolvePendingUserInputAnswer,
  setPendingUserInputCustomAnswer,
  togglePendingUserInputOptionSelection
} from "./questionAnswerDrafts"

const question = (more: Partial<PendingQuestion> = {}): PendingQuestion => ({
  id: "tone",
  header: "语气",
  question: "用什么语气？",
  options: [
    { label: "协商", description: "", value: "a" },
    { label: " 严正 ", description: "" }
  ],
  multiSelect: false,
  ...more
})
const choose = (asked: PendingQuestion, ...values: ReadonlyArray<string>) =>
  values.reduce<PendingUserInputDraft | undefined>(
    (draft, value) => togglePendingUserInputOptionSelection(asked, draft, value),
    undefined
  )

it.each([
  ["an option's value", ["a"], "a"],
  ["a label, with its blanks or without", [" 严正 "], "严正"],
  ["the last of two", ["a", "严正"], "严正"],
  ["the same again", ["a", "a"], "a"],
  ["what is no option", ["协商"], null]
])("one choice: %s", (_, values, answer) => {
  expect(resolvePendingUserInputAnswer(question(), choose(question(), ...values))).toEqual(answer)
})

it("several choices are taken back one by one", () => {
  const several = question({ multiSelect: true })
  const both = choose(several, "a", "严正")
  expect(resolvePendingUserInputAnswer(several, both)).toEqual(["a", "严正"])
  expect(choose(several, "a", "严正", "a")).toEqual({ customAnswer: "", selectedOptionValues: ["严正"] })
  expect(choose(several, "a", "a")).toEqual({ customAnswer: "" })
})

it.each([
  ["one choice", question(), ["a"], "协商\n先等三天"],
  ["several", question({ multiSelect: true }), ["a", "严正"], "协商、严正\n先等三天"]
])("words go along with %s, whichever came first", (_, asked, values, answer) => {
  const typed = setPendingUserInputCustomAnswer(asked, choose(asked, ...values), " 先等三天 ")
  expect(resolvePendingUserInputAnswer(asked, typed)).toBe(answer)
  const chosen = values.reduce(
    (draft, value) => togglePendingUserInputOptionSelection(asked, draft, value),
    setPendingUserInputCustomAnswer(asked, undefined, " 先等三天 ")
  )
  expect(chosen).toEqual(typed)
  const takenBack = values.reduce(
    (draft, value) => togglePendingUserInputOptionSelection(asked, draft, value),
    chosen
  )
  expect(isPendingUserInputOptionSelected(asked, takenBack, "a")).toBe(false)
  expect(resolvePendingUserInputAnswer(asked, takenBack)).toBe("先等三天")
  expect(
    resolvePendingUserInputAnswer(asked, setPendingUserInputCustomAnswer(asked, takenBack, " "))
  ).toBeNull()
})

it.each([
  [{}, "李伟（证人）", "李伟（证人）\n下周来"],
  [{ multiSelect: true }, "李伟（证人）", "李伟（证人）\n下周来"],
  [{ values: ["1", "2", "3"] }, "2", "李伟（证人）\n下周来"],
  // The answer can say no more than the option does.
  [{ allowCustomAnswer: false }, "李伟", null]
])("two of one name are two, and the agent reads which is meant: %j", (more, alone, withWords) => {
  const { values, ...asked } = { values: [], ...more } as { readonly values: ReadonlyArray<string> }
  const options = ["原告", "证人", ""].map((description, index) => ({
    label: description === "" ? "王芳" : "李伟",
    description,
    ...(values[index] !== undefined && { value: values[index] })
  }))
  const payload = {
    requestId: "r",
    questions: [{ id: "q", header: "", question: "谁？", options, ...asked }]
  }
  const read = derivePendingRequests([
    { kind: "user-input.requested", createdAt: "", payload } as OrchestrationThreadActivity
  ])
  const [who] = read.userInputs[0]!.questions
  const draft = choose(who!, questionOptionValue(who!.options[1]!))!
  expect([resolvePendingUserInputAnswer(who!, draft)].flat()).toEqual([alone])
  const typed = resolvePendingUserInputAnswer(who!, setPendingUserInputCustomAnswer(who!, draft, "下周来"))
  expect(typed).toEqual(withWords ?? alone)
  expect(who!.options[2]!.label).toBe("王芳")
})

it("what a question no longer offers is not chosen", () => {
  const stale = { selectedOptionValues: ["gone", "a"] }
  expect(setPendingUserInputCustomAnswer(question(), stale, " ")).toEqual({
    customAnswer: " ",
    selectedOptionValues: ["a"]
  })
})

it("a question that takes no words ignores them, and files too", () => {
  const closed = question({ allowCustomAnswer: false })
  const draft = { customAnswer: "随你", attachmentCount: 2 }
  expect(setPendingUserInputCustomAnswer(closed, draft, "别的")).toBe(draft)
  expect(resolvePendingUserInputAnswer(closed, draft)).toBeNull()
})

it("files are an answer once they can be sent", () => {
  expect(resolvePendingUserInputAnswer(question(), { attachmentCount: 2 })).toBe("")
  const blocked = { ...choose(question(), "a"), attachmentCount: 2, attachmentsBlocked: true }
  expect(resolvePendingUserInputAnswer(question(), blocked)).toBeNull()
})

it("the answers are ready when every question has one", () => {
  const questions = [question(), question({ id: "days", options: [] })]
  const tone = choose(question(), "a")!
  expect(buildPendingUserInputAnswers(questions, { tone })).toBeNull()
  expect(buildPendingUserInputAnswers(questions, { tone, days: { customAnswer: "7" } })).toEqual({
    tone: "a",
    days: "7"
  })
})

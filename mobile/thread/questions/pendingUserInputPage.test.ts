import { expect, it } from "vitest"
import type { PendingQuestion } from "../../feed/requests/pendingRequests"
import { derivePendingUserInputMaxHeight, resolvePendingUserInputPage } from "./pendingUserInputPage"

const questions = ["a", "b", "c"].map((id): PendingQuestion => ({
  id,
  header: id,
  question: id,
  options: [],
  multiSelect: false
}))

it.each([
  [-1, 0],
  [Number.NaN, 0],
  [1.9, 1],
  [7, 2]
])("a request at page %d shows question %d", (index, shown) => {
  expect(resolvePendingUserInputPage(questions, index, {})).toMatchObject({
    index: shown,
    total: 3,
    question: questions[shown],
    isFirst: shown === 0,
    isLast: shown === 2
  })
})

it("knows whether its question is answered, and is none without a question", () => {
  expect(resolvePendingUserInputPage(questions, 1, { b: { customAnswer: "7" } })?.currentAnswered).toBe(true)
  expect(resolvePendingUserInputPage(questions, 0, { b: { customAnswer: "7" } })?.currentAnswered).toBe(false)
  expect(resolvePendingUserInputPage([], 0, {})).toBeNull()
})

it.each([
  ["a phone", { windowHeight: 844, keyboardHeight: 336 }, 844 - 336 - 64 - 20 - 12],
  ["a low window", { windowHeight: 400, keyboardHeight: 336 }, 160],
  ["a tablet", { windowHeight: 1200, keyboardHeight: -5 }, 560]
])("the card fits on %s", (_, window, height) => {
  const around = { navigationHeaderHeight: 64, composerOverlapHeight: 20 }
  expect(derivePendingUserInputMaxHeight({ ...window, ...around })).toBe(height)
})

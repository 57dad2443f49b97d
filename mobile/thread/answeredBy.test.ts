import { expect, it } from "vitest"
import { threadAnsweredBySubtitle } from "./answeredBy"

it.each([
  [" 办公室 ", " 周砚秋诉贺临川 ", "周砚秋诉贺临川 · 在 办公室 上回答"],
  ["办公室", " ", "在 办公室 上回答"],
  [" ", "周砚秋诉贺临川", "周砚秋诉贺临川 · 在 电脑 上回答"],
  [undefined, null, "在 电脑 上回答"]
])("on %j, in the case %j: %s", (computerLabel, projectTitle, expected) => {
  expect(threadAnsweredBySubtitle({ computerLabel, projectTitle })).toBe(expected)
})

import { expect, it } from "vitest"
import { splitInlineMarks } from "./inlineMarks"

it.each([
  ["", []],
  ["甲**乙**丙", ["text 甲", "strong 乙", "text 丙"]],
  ["***乙***", ["text *", "strong 乙", "text *"]],
  ["**甲*乙**", ["strong 甲*乙"]],
  ["6222****1234，手机138****5678", ["text 6222****1234，手机138****5678"]],
  ["`a**b**`**`c`**", ["code a**b**", "strong `c`"]],
  ["**甲\n乙** `", ["text **甲\n乙** `"]]
])("%j", (text, expected) => {
  expect(splitInlineMarks(text).map(({ kind, value }) => `${kind} ${value}`)).toEqual(expected)
})

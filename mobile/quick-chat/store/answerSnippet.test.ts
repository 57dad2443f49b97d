import { expect, it } from "vitest"
import { extractQuickAnswerSnippet } from "./answerSnippet"

it.each([
  ["甲\r\n\r\n乙", "甲 乙"],
  ["## 一、结论\n\n> - **可以**主张，见[规定](https://a.cn)第`25`条", "一、结论 可以主张，见规定第25条"],
  ['如下：\n```veskora:summary\n{"items":[]}\n```\n本金*3', "如下： 本金*3"],
  ['```veskora:risks\n{"items":[{"title":"没有', null],
  ["😀".repeat(40), "😀".repeat(40)],
  ["字".repeat(41), `${"字".repeat(40)}…`],
  [" \n", null],
  [null, null]
])("of %j a list says %j", (answer, snippet) => {
  expect(extractQuickAnswerSnippet(answer)).toBe(snippet)
})

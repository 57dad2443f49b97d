import { expect, it } from "vitest"
import { isBase64CaseFileText } from "./isBase64CaseFileText"

it.each([
  ["abcd", 4, undefined, false],
  ["YWJj\nZA==", 4, undefined, true],
  ["起诉状", 9, undefined, false],
  ["起诉状", 9, "Base64", true],
  ["", 0, undefined, false]
])("%j of %d bytes in %s", (contents, byteLength, encoding, isBase64) => {
  const read = { relativePath: "a.txt", contents, byteLength, truncated: false }
  expect(isBase64CaseFileText({ ...read, ...(encoding !== undefined && { encoding }) })).toBe(isBase64)
})

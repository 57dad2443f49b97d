import { expect, it } from "vitest"
import { textVersion } from "../papers/textVersion"
import { isBase64CaseFileText } from "./isBase64CaseFileText"
import { changeSince } from "./readVersion"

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

const fileAt = (path: `${"cache" | "document"}/${string}`) => ({
  path,
  name: "和解协议.docx",
  mimeType: "application/msword",
  totalBytes: 4
})
const [first, second] = ["被告支付 250,000 元。", "被告支付 300,000 元。"]
const [cached, saved, newer] = [
  fileAt("cache/a-1.docx"),
  fileAt("document/a-1.docx"),
  fileAt("cache/a-2.docx")
]

it.each([
  ["a changed text", first, newer, second, "changed"],
  ["a document that is made anew from the text that she has read", first, newer, first, null],
  ["a document whose text has not come in time", first, newer, null, "perhaps changed"],
  ["a changed picture", cached, newer, null, "changed"],
  ["a file that has moved out of the cache", cached, saved, null, null]
] as const)("%s", async (_, read, file, madeFrom, expected) => {
  const newest = { ...file, ...(madeFrom && { textVersion: await textVersion(madeFrom) }) }
  expect(await changeSince(read, newest)).toBe(expected)
})

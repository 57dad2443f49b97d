import { expect, it } from "vitest"
import { isBase64CaseFileText } from "./isBase64CaseFileText"
import { isUnread } from "./isUnread"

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
const [cached, saved, changed] = [
  fileAt("cache/a-1.docx"),
  fileAt("document/a-1.docx"),
  fileAt("cache/a-2.docx")
]

it.each([
  ["a changed text", first, [], second, changed, true],
  ["a document that is made anew from the text that she has read", first, [cached], first, changed, false],
  ["a changed picture", null, [cached], null, changed, true],
  [
    "a picture that changed again after she had agreed to give it away",
    null,
    [cached, saved],
    null,
    changed,
    true
  ],
  ["a file that has moved out of the cache", null, [cached], null, saved, false],
  ["a file whose text has come since, and is of the same version", null, [cached], first, cached, false],
  ["a paper of which she has read nothing", null, [], first, cached, false]
] as const)("%s", (_, read, files, contents, file, expected) => {
  expect(isUnread({ contents, file }, { contents: read, files })).toBe(expected)
})

import { expect, it } from "vitest"
import { caseFileNameToGive, stripCaseFileDedupeSuffix } from "./caseFileExtension"

it.each([
  ["起诉状.docx（OCR）", "起诉状.docx", "起诉状（OCR）.docx"],
  ["证据.pdf（资源）-2", "证据.pdf", "证据（资源）-2.pdf"],
  ["报告.pdf（A／B）-13", "报告.pdf", "报告（A／B）-13.pdf"],
  ["证据.pdf（原件）", "证据.pdf（原件）"],
  ["a.pdf（x）-1", "a.pdf（x）-1"],
  ["报告（初稿）.docx", "报告（初稿）.docx"]
])("%s was once %s, and is given away as %s", (name, before, given = name) => {
  expect(stripCaseFileDedupeSuffix(name)).toBe(before)
  expect(caseFileNameToGive(name)).toBe(given)
})

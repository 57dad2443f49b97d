import { expect, it } from "vitest"
import {
  caseFileIconForName,
  caseFileMimeType,
  caseFilePreviewModeForName,
  caseFilePreviewTitle,
  caseFileTypeLabel
} from "./caseFileTypes"
import { formatCaseFileSize } from "./formatCaseFileSize"

it.each([
  ["合同.PDF", "PDF", "pdf", "presentFile", "application/pdf"],
  ["证据.pdf（资源）-2", "PDF", "pdf", "presentFile", "application/pdf"],
  ["法院传真.TIF", "图片", "photo", "presentFile", "image/tiff"],
  ["明细.csv", "CSV 表格", "sheet", "text", "text/csv"],
  ["备忘.odt", "ODT 文档", "doc", "buttons", "application/vnd.oasis.opendocument.text"],
  ["通话.m4a", "音频", "audio", "buttons", "audio/mp4"],
  ["公证网页.htm", "网页", "article", "presentFile", "text/html"],
  [".bashrc", "文件", "doc", "buttons", "application/octet-stream"],
  ["档案.abc", "ABC 文件", "doc", "buttons", "application/octet-stream"]
])("%s is a %s", (name, label, icon, mode, mimeType) => {
  expect([
    caseFileTypeLabel(name),
    caseFileIconForName(name),
    caseFilePreviewModeForName(name),
    caseFileMimeType(name)
  ]).toEqual([label, icon, mode, mimeType])
})

it.each([
  [999.9, "999 B"],
  [1000, "1 KB"],
  [1_234_567, "1.2 MB"],
  [999_999, "1000 KB"],
  [1.5e15, "1500 TB"],
  [Number.NaN, "0 B"],
  [-1, "0 B"]
])("%d bytes are %s", (bytes, text) => {
  expect(formatCaseFileSize(bytes)).toBe(text)
})

it("calls a pleading by its name", () => {
  expect(["起诉状.MD", ".md"].map(caseFilePreviewTitle)).toEqual(["起诉状", ".md"])
})

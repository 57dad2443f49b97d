import { expect, it } from "vitest"
import { attachmentLabel } from "./attachmentLabels"

it.each([
  ["卷宗.tar.gz", 0, "GZ", "1 KB"],
  ["合同.pdf", 1025, "PDF", "2 KB"],
  ["第3.条", 1_048_575, "文件", "1024 KB"],
  ["a.verylongending", 1_572_864, "文件", "1.5 MB"],
  ["民事判决书", 1, "PDF", "1 KB", "application/pdf"]
])("%s of %i bytes is %s, %s", (name, sizeBytes, type, size, mimeType = "") => {
  expect(attachmentLabel({ name, sizeBytes, mimeType })).toBe(`${type} · ${size}`)
})

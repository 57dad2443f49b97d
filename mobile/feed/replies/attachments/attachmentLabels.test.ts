import { expect, it } from "vitest"
import { attachmentLabel } from "./attachmentLabels"

it.each([
  ["卷宗.tar.gz", 0, "GZ", "1 KB"],
  ["合同.pdf", 1025, "PDF", "2 KB"],
  ["第3.条", 1_048_575, "文件", "1024 KB"],
  ["a.verylongending", 1_572_864, "文件", "1.5 MB"]
])("%s of %i bytes is %s, %s", (name, bytes, type, size) => {
  expect(attachmentLabel({ name, sizeBytes: bytes })).toBe(`${type} · ${size}`)
})

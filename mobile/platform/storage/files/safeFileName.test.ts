import { expect, it } from "vitest"
import { fileNames } from "./filePath"
import { safeFileName } from "./safeFileName"

it.each([
  ["C:\\tmp\\合同:草稿?.docx", "合同草稿.docx"],
  ["9:30 开庭笔录.docx", "9-30 开庭笔录.docx"],
  ["../../databases/app.db", "app.db"],
  ["案情\u202ecod.exe\n", "案情cod.exe"],
  ["王\ue863与李𬱖.docx", "王\ue863与李𬱖.docx"],
  ["..", "起诉状.docx"],
  [" \u0000/", "起诉状.docx"]
])("%j is saved as %s", (proposed, expected) => {
  expect(safeFileName(proposed, "起诉状.docx")).toBe(expected)
})

it("shortens a name that no file system would take, and keeps its ending", () => {
  const name = safeFileName(`${"长".repeat(200)}😀.docx`)
  expect(name).toMatch(/^长+\.docx$/)
  expect(new TextEncoder().encode(`${name}.123456.tmp`).length).toBeLessThanOrEqual(255)
  expect(new TextEncoder().encode(name).length).toBeGreaterThan(230)
})

it("always gives a name, also from titles without one", () => {
  expect(fileNames(`cache/${safeFileName("...", "///")}`)).toHaveLength(2)
})

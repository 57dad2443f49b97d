import { expect, it } from "vitest"
import { highlightCode } from "./highlightCode"

it("keeps each letter of a code, in its line", () => {
  const code = 'def f(x):\n  """甲 & <乙>\n\n丙"""\n  return "a" + \'b\' # 完'
  const lines = highlightCode(code, "py")!
  expect(lines.map((line) => line.map(({ text }) => text).join("")).join("\n")).toBe(code)
  const looks = new Map(lines.flat().map(({ className, text }) => [text.trim(), className]))
  expect(looks.get('丙"""')).toBe(looks.get('"a"'))
  expect(looks.get("return")).not.toBe(looks.get('"a"'))
  expect(highlightCode(code, "文言")).toBeNull()
  expect(highlightCode(`key = ${"aGVsbG8".repeat(1000)}`, "ini")).toBeNull()
})

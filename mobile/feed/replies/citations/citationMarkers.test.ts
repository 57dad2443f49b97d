import { expect, it } from "vitest"
import { linkCitationMarkers, parseCitationHref } from "./citationMarkers"

const two = "[②](veskora-cite://2)"

it.each([
  ["违约[2]。", `违约${two}。`],
  ["`a`[2]，[02]", `\`a\`${two}，${two}`],
  ["[2](https://a.cn) ![2] \\[2] [2]: 注", "[2](https://a.cn) ![2] \\[2] [2]: 注"],
  ["[0][4] `[2]` ``a`[2]``", "[0][4] `[2]` ``a`[2]``"],
  ["[见[2]](a.md)[2][甲](b)", `[见[2]](a.md)[2][甲](b)`],
  ["```\n[2]\n~~~\n```\n[2]", `\`\`\`\n[2]\n~~~\n\`\`\`\n${two}`]
])("%j is read as %j where there are three citations", (markdown, linked) => {
  expect(linkCitationMarkers(markdown, new Set([1, 2, 3]))).toBe(linked)
})

it("writes numbers without a sign of their own in brackets", () => {
  expect(linkCitationMarkers("[3] [21]", new Set([1, 21]))).toBe("[3] [\\[21\\]](veskora-cite://21)")
  expect(linkCitationMarkers("[1]", new Set())).toBe("[1]")
})

it.each([
  ["veskora-cite://1", 1],
  ["veskora-cite://0", null],
  ["veskora-cite://1.5", null],
  ["https://a.cn/1", null]
])("%s stands for %s", (href, number) => {
  expect(parseCitationHref(href)).toBe(number)
})

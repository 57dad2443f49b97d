import { expect, it } from "vitest"
import { withWholeReferences } from "./wholeReferences"

/** Puts brackets around what stays on one line. */
const held = (text: string) =>
  withWholeReferences(text).replace(/(?:.\u2060)+./g, (whole) => `[${whole.replaceAll("\u2060", "")}]`)

it.each([
  ["依照第五百二十六条、第12条之一处理", "依照[第五百二十六条]、[第12条之一]处理"],
  ["第十条之规定，第二款", "[第十条]之规定，第二款"],
  ["云州法院 · （2026）云0106民初2217号（已立案）", "云州法院 · [（2026）云0106民初2217号]（已立案）"],
  ["(2025)云01民终8号、(2026)云民申9号", "[(2025)云01民终8号]、[(2026)云民申9号]"],
  ["（2026）年度报告。第3号", "（2026）年度报告。第3号"],
  ["仲裁委员会 · 云青劳人仲案〔2026〕318号", "仲裁委员会 · [云青劳人仲案〔2026〕318号]"],
  ["书记员 · 0571-87396114转8801", "书记员 · 0571-87396114[转8801]"]
])("%s", (text, expected) => {
  expect(held(text)).toBe(expected)
})

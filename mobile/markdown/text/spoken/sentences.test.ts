import { expect, it } from "vitest"
import { EMPTY_MARKDOWN, growMarkdown } from "../parse/growingMarkdown"
import { beginToListen, newSentences } from "./sentences"

const TEXT =
  "## 结论\n**可以**主张利息，见[借条](a.md)。理由有二：\n1. 有约定；\n\n| 项目 | 金额 |\n| --- | ---: |\n|本金|30万|\n以上。"

/** What is heard of a text that grows letter by letter. */
const heardOf = (markdown: string): ReadonlyArray<string> => {
  let grown = EMPTY_MARKDOWN
  let spoken = beginToListen(grown)
  const states = Array.from({ length: markdown.length }, (_, index) => markdown.slice(0, index + 1))
  return [...states, markdown].flatMap((text, index) => {
    grown = growMarkdown(grown, text, index === states.length)
    const next = newSentences(spoken, grown)
    spoken = next.spoken
    return next.text || []
  })
}

it("a growing answer is read out in whole sentences, each once", () => {
  expect(heardOf(TEXT)).toEqual([
    "结论",
    "可以主张利息，见借条（a.md）。",
    "理由有二：",
    "1. 有约定；",
    "项目 金额",
    "本金 30万",
    "以上。"
  ])
})

it("whoever comes later hears it from the next sentence on", () => {
  const before = growMarkdown(EMPTY_MARKDOWN, `${"第一条。".repeat(50)}第二`, false)
  const after = growMarkdown(before, `${before.text}条。第三条。`, true)
  expect(newSentences(beginToListen(before), after).text).toBe("第二条。第三条。")
})

it.each([
  ["处3~5年有期徒刑。", "处3~5年有期徒刑。"],
  ["应返还本金。3.45%为LPR。", "应返还本金。3.45%为LPR。"],
  ["共$\\text{本金} \\times 3\\%$。", "共本金 × 3%。"],
  ["1.5倍计算。", "1.5倍计算。"],
  ["- [x] 立案\n- [ ] 缴费", "已完成：立案未完成：缴费"],
  ["-5%以内，30万*3.45%*2年", "-5%以内，30万*3.45%*2年"],
  ["138****5678，尾号**为**12", "138****5678，尾号为12"],
  ["<Party A>应付：<td>本金</td><td>5000</td></tr>", "<Party A>应付：本金 5000"],
  ["**第一，不成立。第二，已过时效。**", "第一，不成立。第二，已过时效。"],
  ["由~~甲方赔偿。乙方~~丙方赔偿。", "由丙方赔偿。"],
  ["张*，李**\n第5~~7页，7\\*2", "张*，李**第5~~7页，7*2"],
  ["本金 9\n- 已付 2\n= 7", "本金 9已付 2- 已付 2 = 7"]
])("%s is read out as %s, also while it grows", (written, heard) => {
  expect(heardOf(written).join("")).toBe(heard)
})

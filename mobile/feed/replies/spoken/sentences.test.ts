import { expect, it } from "vitest"
import { newSentences } from "./sentences"

const TEXT =
  "## 结论\n**可以**主张利息，见[借条](a.md)。理由有二：\n1. 有约定；\n\n| 项目 | 金额 |\n| --- | ---: |\n|本金|30万|\n以上。"

it("a growing answer is read out in whole sentences, each once", () => {
  const spoken: Array<string> = []
  let from = 0
  for (let length = 1; length <= TEXT.length; length++) {
    const { end, text } = newSentences(TEXT.slice(0, length), from, length === TEXT.length)
    from = end
    if (text !== "") spoken.push(text)
  }
  expect(spoken).toEqual([
    "结论",
    "可以主张利息，见借条。",
    "理由有二：",
    "1. 有约定；",
    "项目 金额",
    "本金 30万",
    "以上。"
  ])
})

it.each([
  ["处3~5年有期徒刑。", "处3~5年有期徒刑。"],
  ["应返还本金。3.45%为LPR。", "应返还本金。3.45%为LPR。"],
  ["共$\\text{本金} \\times 3\\%$。", "共本金 × 3%。"],
  ["1.5倍计算。", "1.5倍计算。"],
  ["-5%以内，30万*3.45%*2年", "-5%以内，30万*3.45%*2年"],
  ["138****5678，尾号**为**12", "138****5678，尾号为12"],
  ["<Party A>应付：<td>本金</td><td>5000</td></tr>", "<Party A>应付：本金 5000"],
  ["**第一，不成立。第二，已过时效。**", "第一，不成立。第二，已过时效。"],
  ['见:codex-file-citation{path="/Users/shen/借条.pdf"}。', "见借条.pdf。"]
])("%s is read out as %s, also while it grows", (written, heard) => {
  const half = newSentences(written, 0, false)
  const rest = newSentences(written, half.end, true)
  expect(half.text + rest.text).toBe(heard)
})

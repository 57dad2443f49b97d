import { expect, it } from "vitest"
import { newSentences } from "./sentences"

const TEXT =
  "## 结论\n**可以**主张利息，见[借条](a.md)。理由有二：\n1. 有约定；\n\n| 项目 | 金额 |\n| --- | ---: |\n| 本金 | 30万 |\n以上。"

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
    "有约定；",
    "项目 金额",
    "本金 30万",
    "以上。"
  ])
})

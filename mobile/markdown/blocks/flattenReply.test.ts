import { expect, it } from "vitest"
import { flattenVeskoraMarkdown } from "./flattenReply"

const TODO = '```veskora:checklist\n{"items":[{"text":"原件"}]}\n```\n'
const BROKEN = "  ```veskora:summary\n{\n"

it.each([
  ["stays as it is without blocks", "前\r\n\n\n\n后", "前\r\n\n\n\n后"],
  ["sets blocks apart", `前\n${TODO}${TODO}\n\n后\n\n\n尾`, "前\n\n- [ ] 原件\n\n- [ ] 原件\n\n后\n\n尾"],
  ["says what it leaves out", `前\n${BROKEN}`, "前\n\n（概况没有生成完整，已省略）"],
  [
    "keeps the words of a card that breaks off",
    `${BROKEN}"items":[{"label":"本金","value":500000,"tone":"risk"},{"label":"利率","value":"月息\\n2","hi`,
    "（概况没有生成完整，只有文字）\n- 本金\u3000500000\n- 利率\u3000月息 2"
  ],
  [
    "keeps the words of a card that quotes without care",
    '```veskora:checklist\n{"items":["约定"月息2分"", "借条",]}\n```\n',
    '（清单无法排版，只有文字）\n- 约定"月息2分"\u3000借条'
  ]
])("a reply %s", (_, markdown, expected) => {
  expect(flattenVeskoraMarkdown(markdown)).toBe(expected)
})

it("what a card draws in bold stays bold, and its other signs stay signs", () => {
  const item = {
    title: "近**3个月**流水",
    detail: "调取**银行流水**，见**《证据规定》**和 `a_b`；2*3_4",
    deadline: "*内"
  }
  const reply = `\`\`\`veskora:steps\n${JSON.stringify({ items: [item] })}\n\`\`\`\n`
  expect(flattenVeskoraMarkdown(reply)).toBe(
    "**程序步骤**\n1. **近3个月流水**（期限：\\*内）：调取**银行流水**，见《证据规定》和 `a_b`；2*3_4"
  )
})

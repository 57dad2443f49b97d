import { expect, it } from "vitest"
import { flattenVeskoraMarkdown } from "./flattenReply"

const TODO = '```veskora:checklist\n{"items":[{"text":"原件"}]}\n```\n'
const BROKEN = "  ```veskora:summary\n{\n"

it.each([
  ["stays as it is without blocks", "前\r\n\n\n\n后", {}, "前\r\n\n\n\n后"],
  ["stays as it is with only a broken one", `前\n\n\n\n${BROKEN}`, {}, `前\n\n\n\n${BROKEN}`],
  ["sets blocks apart", `前\n${TODO}${TODO}\n\n后\n\n\n尾`, {}, "前\n\n- [ ] 原件\n\n- [ ] 原件\n\n后\n\n尾"],
  ["closes a broken block", `${TODO}${BROKEN}`, {}, "- [ ] 原件\n\n```veskora:summary\n{\n```"],
  ["says what it leaves out", `前\n${BROKEN}`, { omitInvalid: true }, "前\n\n（概况没有生成完整，已省略）"]
])("a reply %s", (_, markdown, options, expected) => {
  expect(flattenVeskoraMarkdown(markdown, options)).toBe(expected)
})

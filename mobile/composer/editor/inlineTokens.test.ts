import { expect, it } from "vitest"
import { collectComposerInlineTokens } from "./inlineTokens"

it.each([
  ["an amount", "付 $100 或 $5k 即可 ", []],
  ["names that begin like amounts", "用 $3d 和 $gpt-4o 看 ", ["skill 3d", "skill gpt-4o"]],
  ["a skill before a full stop", "用 $review. ", []],
  [
    "a file that is called by its name",
    "见 [合同 终稿.pdf](材料/合同%20终稿.pdf) 第七条",
    ["mention 材料/合同 终稿.pdf"]
  ],
  ["a file that is called otherwise", "见 [合同](材料/合同.pdf) ", []],
  ["an address on the web", "见 [a.pdf](https://court.cn/a.pdf) ", []],
  ["a file on a drive", "见 [a.pdf](D:/案件/a.pdf) ", ["mention D:/案件/a.pdf"]],
  [
    "a package, a file and a quoted file",
    '@docs/brief @Docs/brief.pdf @"我的 \\"案\\".md" ',
    ["mention Docs/brief.pdf", 'mention 我的 "案".md']
  ],
  ["prices and people", "10箱 @35元/箱 @3.5元/斤 共350元，问 @张三 ", []],
  ["one that may not be finished yet", "用 $review", []]
])("finds chips: %s", (_, text, expected) => {
  const tokens = collectComposerInlineTokens(text)
  expect(tokens.map(({ type, value }) => `${type} ${value}`)).toEqual(expected)
  for (const { end, source, start } of tokens) expect(text.slice(start, end)).toBe(source)
})

it("keeps the last chip when the blank behind it is deleted, until its own text changes", () => {
  const closed = collectComposerInlineTokens("用 $review ")
  const kept = collectComposerInlineTokens("用 $review", { preserveTrailingFrom: closed })
  expect(kept).toEqual(closed)
  expect(collectComposerInlineTokens("用 $revie", { preserveTrailingFrom: kept })).toEqual([])
})

import { expect, it } from "vitest"
import { collectComposerInlineTokens, type TextWithTokens, tokensAfterChange } from "./inlineTokens"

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

/** What is a chip after each of these steps. `|` is the caret. */
const chipsAfter = (...steps: ReadonlyArray<string>) => {
  let text: TextWithTokens = { value: "", tokens: [] }
  return steps.map((step) => {
    const value = step.replace("|", "")
    text = { value, tokens: tokensAfterChange(text, value, step.indexOf("|"), [{ name: "review" }]) }
    return text.tokens.map((token) => token.value).join()
  })
}

it.each([
  ["keeps its chip without the blank behind it", ["用 $usd |", "用 $usd|", "用 $us|"], ["usd", "usd", ""]],
  ["also when its place changes", ["用 $usd |", "用 $usd|", "请|用 $usd"], ["usd", "usd", "usd"]],
  [
    "also when a word is begun behind it and given up",
    ["$usd |好", "$usd| 好", "$usdde| 好", "$usd| 好"],
    Array(4).fill("usd")
  ],
  ["is no chip while it is typed", ["用 |", "用 $|", "用 $review|", "用 $review |"], ["", "", "", "review"]],
  ["nor in front of white space", ["用 |\n好", "用 $revie|\n好", "用 $review|\n好"], ["", "", ""]],
  ["also if it begins like a chip", ["$usd |\n好", "$usd $us|\n好", "$usd $usd|\n好"], ["usd", "usd", "usd"]],
  ["nor right before a sum", ["付 |300000 元", "付 $re|300000 元"], ["", ""]],
  ["is a chip where a message ends that comes back", ["", "用 $review|"], ["", "review"]],
  ["unless nobody knows whether it was finished", ["", "用 $revie|"], ["", ""]],
  ["of a file, too", ["", "见 [a.pdf](a.pdf)|"], ["", "a.pdf"]],
  ["but not one that was only begun", ["", "见 @a.do|"], ["", ""]]
])("a name %s", (_, steps, expected) => expect(chipsAfter(...steps)).toEqual(expected))

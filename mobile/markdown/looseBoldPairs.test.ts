import { lexer } from "marked"
import { expect, it } from "vitest"
import { BOLD_PAIR_BREAK, withLooseBoldPairs } from "./looseBoldPairs"

/** With "|" for each break. */
const broken = (markdown: string) => withLooseBoldPairs(markdown).replaceAll(BOLD_PAIR_BREAK, "|")

it("makes bold what Chinese writing hides from the parser", () => {
  const kinds = (markdown: string) =>
    lexer(markdown).flatMap((block) =>
      "tokens" in block ? (block.tokens ?? []).map(({ type }) => type) : []
    )
  const text = "**结论：**本案可以主张违约金。"
  expect(kinds(text)).toEqual(["text"])
  expect(kinds(withLooseBoldPairs(text))).toEqual(["strong", "text"])
})

it.each([
  ["甲**乙**丙", "甲**|乙|**丙"],
  ["**甲**乙**丙**\r\n**丁**", "**|甲|**乙**|丙|**\r\n**|丁|**"],
  ["**甲`*`乙**", "**|甲`*`乙|**"],
  // Unclosed backticks are text.
  ["``甲`**乙**", "``甲`**|乙|**"],
  ["````\n**甲**\n```\n````\n**乙**", "````\n**甲**\n```\n````\n**|乙|**"]
])("%j", (markdown, expected) => {
  expect(broken(markdown)).toBe(expected)
  expect(withLooseBoldPairs(withLooseBoldPairs(markdown))).toBe(withLooseBoldPairs(markdown))
})

it("gives up bold text in a line on which the parser would spend seconds", () => {
  expect(withLooseBoldPairs("**甲*乙 ".repeat(3000))).not.toMatch(/(?<!\\)\*/)
  expect(withLooseBoldPairs(`**甲**${"乙".repeat(20_000)}`)).toMatch(/^\*\*/)
})

it.each([
  "**甲*乙*丙**",
  "***甲***",
  "****",
  "**甲",
  "**甲\n乙**",
  "**甲\\***",
  "\\**甲**",
  "`**甲**`",
  "``甲`**乙**``",
  "```\n**甲**\n``` js\n**乙**"
])("leaves %j alone", (markdown) => {
  expect(withLooseBoldPairs(markdown)).toBe(markdown)
})

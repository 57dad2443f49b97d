import { REPLY_EXAMPLE } from "@quarnix/shared/replyExample"
import { Lexer, type Token } from "marked"
import { expect, it } from "vitest"
import { standardMarkdown } from "./standardMarkdown"

const textOf = (token: Token): string => {
  if ("tokens" in token && token.tokens) return token.tokens.map(textOf).join("")
  if (token.type === "list") return (token["items"] as ReadonlyArray<Token>).map(textOf).join("")
  return token.type === "br" ? "\n" : "text" in token ? token.text : ""
}

/** As a reader of markdown has it who knows the standard alone. */
const readElsewhere = (markdown: string) => new Lexer().lex(standardMarkdown(markdown)).map(textOf)

it.each([
  ["金额：____元（大写：____），**张*、李***", ["金额：____元（大写：____），张*、李*"]],
  ["between <Party A> and <date>", ["between <Party A> and <date>"]],
  [
    "3. 流水\r\n7. 借条\r\n   - 原件____和____\r\n12. 记录",
    ["3. 流水", "7. 借条", "原件____和____", "12. 记录"]
  ],
  [
    "<table><tr><td>2024</td><td>5000</td></tr><tr><td>2025</td></tr></table>\n\n后",
    ["2024　5000\n2025", "后"]
  ],
  [
    "**原告：**张三，约定**“月息2分”**，**注意：****保全**，**（一）款：**无",
    ["原告：张三，约定“月息2分”，注意：保全，（一）款：无"]
  ],
  ["甲与**____**公司，**____省**", ["甲与____公司，____省"]],
  ["    第一条 **甲方**\n乙\n====\n丙", ["第一条 甲方\n乙\n====\n丙"]],
  [">30天\n后", [">30天\n后"]],
  ["1. 甲\n二、程序\n1. 乙", ["甲", "二、程序", "乙"]],
  ["见[^1]和[甲方](以下简称甲)\n\n[^1]: 《民法典》", ["见[^1]和[甲方](以下简称甲)", "[^1]: 《民法典》"]],
  ["> 第五条\n据此，应当返还。\n---\n2024. 1. 5 立案", ["第五条", "据此，应当返还。", "2024. 1. 5 立案"]]
])("%j is read elsewhere as it is here", (markdown, texts) => {
  expect(readElsewhere(markdown).filter((text) => text !== "")).toEqual(texts)
})

it.each([
  [
    "|主张|抗辩|\n|-|-|\n|利息|二分|____|",
    "|  | 主张 | 抗辩 |\n| --- | - | - |\n| 利息 | 二分 | \\_\\_\\_\\_ |"
  ],
  [
    "| 条 | 款 |\n| - | - |\n| 7 | 5%|10% |\n| 8 | 无 |",
    "| 条 | 款 |\n| - | - |\n| 7 | 5%\\|10% |\n| 8 | 无 |"
  ],
  ["费用<td>5</td><td>6</td></tr>共11", "费用<td>5　<td>6　<br>共11"]
])("%j keeps all of its figures: %j", (markdown, written) => {
  expect(standardMarkdown(markdown)).toBe(written)
})

it("changes nothing but marks", () => {
  const withoutMarks = (markdown: string) => markdown.replace(/[*\\]/g, "")
  expect(withoutMarks(standardMarkdown(REPLY_EXAMPLE))).toBe(withoutMarks(REPLY_EXAMPLE))
})

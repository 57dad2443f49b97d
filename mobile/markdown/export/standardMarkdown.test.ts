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
  ]
])("%j is read elsewhere as it is here", (markdown, texts) => {
  expect(readElsewhere(markdown).filter((text) => text !== "")).toEqual(texts)
})

it("changes only signs that mean themselves", () => {
  expect(standardMarkdown(REPLY_EXAMPLE).replace(/(?<=\d)\\(?=[*~])|(?<=\*)\\(?=\*)/g, "")).toBe(
    REPLY_EXAMPLE
  )
})

import { REPLY_EXAMPLE } from "@quarnix/shared/replyExample"
import { Lexer } from "marked"
import { expect, it } from "vitest"
import { parseMarkdown } from "../text/parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../text/parse/markdownNode"
import { blockNodes } from "../text/parse/markdownNodes"
import { nativeMarkdownWithPreservedSoftBreaks } from "../text/parse/softBreaks"
import { itemNumbers, listMarker } from "../text/runs/listMarkers"
import { nativeMarkdownTextRuns } from "../text/runs/textRuns"
import { standardMarkdown } from "./standardMarkdown"

/** Words with their marks, as a reader sees them: bold does not show on signs, and a link to a file does not open on paper. */
const inline = (node: MarkdownNode): string =>
  nativeMarkdownTextRuns(node)
    .flatMap(({ bold, code, fileIcon, href, italic, strikethrough, text }) =>
      Array.from(text.replace(/[^\S\n]|\u200b|\ufe0f/g, ""), (sign) => {
        const look = /[\p{L}\p{N}]/u.test(sign) ? [bold && "b", italic && "i"] : []
        return {
          sign,
          look: [...look, code && "c", strikethrough && "s", !fileIcon && href].filter(Boolean).join()
        }
      })
    )
    .map(({ look, sign }, index, all) => (look === (all[index - 1]?.look ?? "") ? sign : `{${look}}${sign}`))
    .join("")
    .trim()

const shown = (node: MarkdownNode): string => {
  const children = childrenOf(node)
  switch (node.type) {
    case "list":
      return children
        .map((item, index) => {
          const marker = listMarker(item, itemNumbers(node)?.[index] ?? null, 0)
          return marker.replace("\ufe0e", "") + childrenOf(item).map(shown).join("\n")
        })
        .join("\n")
    case "table":
      return children.map((row) => childrenOf(row).map(inline).join("|")).join("\n")
    case "blockquote":
      return children.map((child) => `>${shown(child)}`).join("\n")
    case "heading":
      return `${node.level}#${inline(node)}`
    case "code_block":
      return node.content!
    default:
      return inline({ ...node, children: node.children ?? [{ ...node, type: "html_inline" }] })
  }
}

const textOf = (blocks: ReadonlyArray<MarkdownNode>) => blocks.map(shown).join("\n")
const shownHere = (markdown: string) =>
  textOf(parseMarkdown(markdown).map(nativeMarkdownWithPreservedSoftBreaks))
/** The text as it is shown by a program that reads only standard markdown. */
const readElsewhere = (markdown: string) =>
  textOf(blockNodes(new Lexer().lex(standardMarkdown([markdown], null)), (place) => place))

it.each([
  REPLY_EXAMPLE,
  "原告：张三\r\n性别：男\n---\n2024. 1. 5 立案",
  "3. 流水\n7. 借条\n   - 原件____和____\n12. 记录\n\n1) 甲\n2) 乙",
  "1) 甲\n   1. 子\n1. 乙\n\n- [ ] &nbsp;丙",
  "- 甲\n\n+ 乙\n\n1. 甲\n二、程序\n1. 乙\n   ```\n   a\n\n   b\n   ```\n3. [x] 丙",
  "<table><tr><td>2024</td><td>5000</td></tr><tr><td>2025</td></tr></table>\n\n后",
  "    第一条 ____省\n    **甲方**\n乙\n====\n丙",
  "见[^1]和[甲方](以下简称甲)，1*2*3，between <Party A> and <date>\n\n[^1]: 《民法典》",
  "> 第五条\n>\n> 1. 本金\n据此，应当返还。",
  "|主张|抗辩|\n|-|-:|\n|利息|二分<br>A\\|B|____|",
  "| 条 | 款 |\n| - | - |\n| 7 | 5%|10% |",
  "请登录https://a.cn/b?c=1，**于3月1日前**缴费，见“C:\\1.txt”&amp;lt;"
])("%j is read elsewhere as it is here", (markdown) => {
  expect(readElsewhere(markdown)).toBe(shownHere(markdown))
})

const MARKED =
  `**原告：** **“立即”** **¥5** **____** **____省** ~~20%~~ ~~（一）~~ <del>不</del> *甲。* ***乙：*** **甲~~乙~~** ~~**丙**~~
  \`1*2\` **\`a\`** **[借条](https://a.cn)** [借条！](https://a.cn) ！ ! 甲 5 。`.split(/\s+/)

it("leaves pictures of the case to its computer, by their whole path, and of all others what they are called", () => {
  const text = "见![借条](证据/100%.png)和![](证据/../../乙案/a.png)、![图](https://a.cn/a.png?of=韩清和)"
  expect(standardMarkdown([text], "C:\\案件\\甲案")).toBe(
    "见\n\n![](<C:\\\\案件\\\\甲案\\\\证据\\\\100%25.png>)  \n借条\n\n和图片、图"
  )
  expect(standardMarkdown([text], null)).toBe("见借条和图片、图")
})

it("keeps each mark, whatever stands beside it", () => {
  for (const first of MARKED)
    for (const second of MARKED)
      for (const text of [first + second, `甲${first}乙${second}丙`, `（${first}，${second}）`])
        expect(readElsewhere(text), text).toBe(shownHere(text))
})

import { describe, expect, it } from "vitest"
import { EMPTY_MARKDOWN, growMarkdown, parseMarkdown } from "../parse/growingMarkdown"
import { childrenOf } from "../parse/markdownNode"
import { blockSpacing, nativeMarkdownDocumentChunks } from "./chunks"
import { tableColumns } from "./columns"
import { nativeMarkdownDocumentRuns } from "./documentRuns"
import { itemNumbers, listMarker } from "./listMarkers"
import type { MentionableSkill } from "./skillMentions"
import { hasWideMarkdownBlock } from "./wideBlocks"

const runsOf = (markdown: string, ...skills: ReadonlyArray<MentionableSkill>) =>
  nativeMarkdownDocumentRuns(parseMarkdown(markdown), skills)

const run = (text: string, style: object = {}) => ({ text, ...style })

it.each([
  ["plain *slanted*", [run("plain "), run("slanted", { italic: true })]],
  ["**结论：**本案", [run("结论：", { bold: true }), run("本案")]],
  ["一行  \n下一行<br>再一行\n又一行", [run("一行\n下一行\n再一行 又一行")]],
  [
    "共10<sup>8</sup>元<sup>[1]</sup>，1.1<sup>-n</sup>，5×10<sup>−4</sup>",
    [run("共10⁸元[1]，1.1⁻ⁿ，5×10⁻⁴")]
  ],
  ["&amp;lt;甲&gt; &#x1F600; &#9999999; <span>乙</span>", [run("<甲> 😀 &#9999999; 乙")]],
  [
    "[旧名](证据/借条.pdf)、`src/a.ts:3`和`本金`",
    [
      run("借条.pdf", { href: "证据/借条.pdf", fileIcon: "default" }),
      run("、"),
      run("a.ts:3", { href: "src/a.ts:3", fileIcon: "typescript" }),
      run("和"),
      run("本金", { code: true })
    ]
  ],
  [
    "[网**站** `a/b.c`](https://a.cn)[甲](/api/a)[乙](tel:110)",
    [
      run("网", { href: "https://a.cn/", externalHost: "a.cn" }),
      run("站", { href: "https://a.cn/", externalHost: "a.cn", bold: true }),
      run(" ", { href: "https://a.cn/", externalHost: "a.cn" }),
      run("a/b.c", { href: "https://a.cn/", externalHost: "a.cn", code: true }),
      run("甲"),
      run("乙", { href: "tel:110" })
    ]
  ]
])("%s is read in runs", (markdown, runs) => {
  expect(runsOf(markdown)).toEqual(runs)
})

it.each([
  ["[https://www.court.gov.cn/判决](https://b.cn/?a=1)", "https://www.court.gov.cn/判决（b.cn）"],
  ["[法院court.gov.cn](https://b.cn)", "法院court.gov.cn（b.cn）"],
  ["https://court.gov.cn@b.cn/a", "https://court.gov.cn@b.cn/a（b.cn）"],
  ["[www.court.gov.cn](https://court.gov.cn/a) [判决](https://b.cn)", "www.court.gov.cn 判决"],
  ["https://a.cn/?to=b.cn [court.gov.cn](https://wenshu.court.gov.cn)", "https://a.cn/?to=b.cn court.gov.cn"],
  ["[判决.pdf、v1.2](https://b.cn/a.pdf)", "判决.pdf、v1.2"]
])("%s says whose site it leads to where its words name another", (markdown, text) => {
  const runs = runsOf(markdown)
  expect(runs.map((each) => each.text).join("")).toBe(text)
})

it("shows signs that turn the direction of writing, also in the name of a file", () => {
  const runs = runsOf("[判决](证据/合同\u202efdp.apk)，**甲\u202e乙**，`\u202e丙`")
  expect(runs.map(({ text }) => text).join("")).toBe("合同\\u202efdp.apk，甲\\u202e乙，\\u202e丙")
  expect(runs[0]).toMatchObject({ href: "证据/合同\u202efdp.apk" })
})

it.each(["证据/借条 (1).pdf", "C:\\案件\\(2024)京1\\_a b.pdf", "\\\\nas\\案件\\.旧\\a.pdf"])(
  "leads to %s whether the agent writes it as it is or as markdown wants it",
  (href) => {
    const escaped = `<${href.replaceAll("\\", "\\\\")}>`
    for (const written of [href, escaped]) expect(runsOf(`[借条](${written})`)).toMatchObject([{ href }])
  }
)

it("marks what an agent can do, and no amounts", () => {
  const runs = runsOf(
    "use $review now, $100 $5k $1e6 `$review` $合同-审查",
    { name: "review" },
    { name: "合同-审查" }
  )
  const mentions = runs.filter(({ skillName }) => skillName !== undefined)
  expect(mentions.map(({ text }) => text)).toEqual(["$review", "$合同-审查"])
  expect(runs.map(({ text }) => text).join("")).toBe("use $review now, $100 $5k $1e6 $review $合同-审查")
})

it("names what was chosen as the lawyer knows it", () => {
  const [skill, rest] = runsOf("$contract-review 看看这份", { name: "contract-review", label: "合同审查" })
  expect([skill?.text, rest?.text]).toEqual(["合同审查", " 看看这份"])
})

it.each([
  ["3. 甲\n7. 乙\n12. 丙", [3, 7, 12]],
  ["12. 甲\n7. 乙", [12, 7]],
  ["1. 甲\n1. 乙\n1. 丙", [1, 2, 3]],
  ["- 甲", null]
])("%j has the numbers %j", (markdown, numbers) => {
  expect(itemNumbers(parseMarkdown(markdown)[0]!)).toEqual(numbers)
  const begun = growMarkdown(EMPTY_MARKDOWN, markdown.slice(0, -1), false)
  expect(itemNumbers(growMarkdown(begun, markdown, false).blocks[0]!)).toEqual(numbers)
})

it("an item keeps the sign behind its number", () => {
  const items = parseMarkdown("1. 甲\n   1) 乙").flatMap(childrenOf)
  const inner = childrenOf(childrenOf(items[0]!)[1]!)
  expect([listMarker(items[0]!, 1, 0), listMarker(inner[0]!, 1, 1)]).toEqual(["1.", "1)"])
})

it("is copied as it reads", () => {
  const copied = runsOf("# 要点\n\n甲\n\n乙").map(({ text }) => text)
  expect(copied.join("")).toBe("要点\n\n甲\n\n乙")
})

it.each([
  ["1. 甲", true],
  ["> 2) 甲", true],
  ["    a = 1", true],
  ["| 甲 | 乙 |\n| --- | --- |", true],
  ["- 甲\n\n> 乙", false],
  ["甲 | 乙\n\n1.5 倍", false]
])("%j wants all the room there is: %s", (markdown, isWide) => {
  expect(hasWideMarkdownBlock(markdown)).toBe(isWide)
})

describe("a text", () => {
  const MARKDOWN = "一\n\n二\n\n- 三\n\n四\n\n![](a.png)\n\n## 五"
  const chunks = nativeMarkdownDocumentChunks(parseMarkdown(MARKDOWN))

  it("can be selected as far as no view stands between", () => {
    expect(chunks.map(({ blocks, kind }) => [kind, blocks.length])).toEqual([
      ["selectable", 2],
      ["rich", 1],
      ["selectable", 1],
      ["rich", 1],
      ["selectable", 1]
    ])
  })

  it("keeps its chunks while the last one grows", () => {
    const longer = nativeMarkdownDocumentChunks(parseMarkdown(`${MARKDOWN}、更长\n\n六`))
    expect(longer.map(({ key }) => key)).toEqual(chunks.map(({ key }) => key))
  })

  it("is drawn in short parts while it grows, so that a word more costs no more in a long one", () => {
    const blocks = parseMarkdown("段\n\n".repeat(50))
    const parts = nativeMarkdownDocumentChunks(blocks, true).map((chunk) => chunk.blocks)
    expect(parts.flat()).toEqual(blocks)
    expect(Math.max(...parts.map(({ length }) => length))).toBeLessThan(10)
  })

  it("has more room before headings than behind them", () => {
    const blocks = parseMarkdown("# 一\n\n二\n\n三\n\n> 四\n\n# 五")
    expect(blocks.map((block, index) => blockSpacing(blocks[index - 1], block))).toEqual([0, 10, 12, 14, 20])
  })
})

it("the last row of a table widens its column for a sum or a date, and not for a text", () => {
  const widthOf = (...cells: ReadonlyArray<string>) => {
    const rows = ["| 项目 | |", "| --- | --- |", ...cells.map((cell) => `| ${cell} | |`)]
    return tableColumns(parseMarkdown(rows.join("\n"))[0]!, 16)[0]!.width
  }
  const short = ["500", "800", "300", "900"]
  for (const last of ["1,285,000.00", "¥12,850,000.00 元", "−1,285.50 万元", "2027年3月19日"]) {
    expect(widthOf(...short, last)).toBe(widthOf(last))
  }
  expect(widthOf(...short, "尚未支付的尾款")).toBe(widthOf(...short))
})

it("a total also stands in one line if the rows of its table have no bars at their ends", () => {
  const widthOf = (total: string) => {
    const rows = ["项目 | 金额", "--- | ---", ...Array(6).fill("利息 | 500"), `合计 | ${total}`]
    return tableColumns(parseMarkdown(`${rows.join("\n")}\n\n以上`)[0]!, 16)[1]!.width
  }
  expect(widthOf("1,285,000.00")).toBeGreaterThan(widthOf("500"))
})

it("columns stay as they are while a text is written that begins with a date", () => {
  const start = ["| 事项 | 何时 |", "| --- | --- |", ...Array(6).fill("| 送达 | 已办 |"), ""].join("\n")
  const row = "| 上诉 | 2027年3月19日前交上诉状 |"
  const widths = Array.from(row, (_, index) => {
    const { blocks } = growMarkdown(EMPTY_MARKDOWN, start + row.slice(0, index + 1), false)
    return JSON.stringify(tableColumns(blocks[0]!, 16))
  })
  expect(new Set(widths).size).toBe(1)
})

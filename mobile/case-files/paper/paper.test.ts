import { expect, it } from "vitest"
import { parseMarkdown } from "../../markdown/text/parse/growingMarkdown"
import { paperBlocks } from "./paperBlocks"
import { paperBlockText } from "./paperBlockText"
import { markRuns, paperMatches, paperRanges, paperSegments } from "./paperMatches"

const blocksOf = (text: string) => paperBlocks(parseMarkdown(text))

const APPEAL = `# 民事上诉状

上诉人：澄屿云仓储运有限公司

委托诉讼代理人：陆听澜

　　**上诉请求：**撤销一审判决，并依法改判支持上诉人的全部诉讼请求。

1. 撤销一审判决；

   改判支持上诉人。
2. 诉讼费用由被上诉人承担。
   - 案件受理费

| 证据 | 页 |
| --- | --- |
| 检测报告 |

此致
云澜市中级人民法院

上诉人：澄屿云仓储运有限公司

2024 年 3 月 8 日

---`

it("sets an appeal as a court expects it, with the parties on the left and who signs it on the right", () => {
  const blocks = blocksOf(APPEAL)
  expect(
    blocks.map((block) => {
      const place =
        block.kind === "paragraph" ? `${block.align}${block.indent ? " indented" : ""}` : block.kind
      return [block.key, place, paperBlockText(block)]
    })
  ).toEqual([
    ["title-0", "title", "民事上诉状"],
    ["p-1", "left", "上诉人：澄屿云仓储运有限公司"],
    ["p-2", "left", "委托诉讼代理人：陆听澜"],
    ["p-3", "left", "上诉请求：撤销一审判决，并依法改判支持上诉人的全部诉讼请求。"],
    ["item-4", "item", "1. 撤销一审判决；"],
    ["item-5", "item", "改判支持上诉人。"],
    ["item-6", "item", "2. 诉讼费用由被上诉人承担。"],
    ["item-7", "item", "• 案件受理费"],
    ["table-8", "table", "证据  页\n检测报告  "],
    ["p-9", "left indented", "此致\n云澜市中级人民法院"],
    ["p-10", "right", "上诉人：澄屿云仓储运有限公司"],
    ["p-11", "right", "2024 年 3 月 8 日"],
    ["rule-12", "rule", ""]
  ])
  expect(blocks[3]).toMatchObject({
    runs: [{ text: "上诉请求：", bold: true }, { text: expect.stringMatching(/^撤销/) }]
  })
})

it("keeps the items of a quoted list apart", () => {
  expect(blocksOf("> 1. 本金100\n> 2. 5000元\n>    - 利息")).toMatchObject([
    { kind: "quote", runs: [{ text: "1. 本金100\n2. 5000元\n　　• 利息" }] }
  ])
})

it("says which tasks are done, and keeps a number with nothing beside it", () => {
  const text = "- [x] 短信\n- [ ] 快递\n\n1. - 借条\n2."
  expect(blocksOf(text).map(paperBlockText)).toEqual(["☑\ufe0e 短信", "☐\ufe0e 快递", "1. ", "• 借条", "2. "])
})

it("copies no word that is struck out, unless all are", () => {
  const text = "乙方~~不~~承担。\n\n1. ~~作废~~ ~~本款~~\n\n| 期限 | ~~30日~~ | 15日 |\n| --- | --- | --- |"
  expect(blocksOf(text).map(paperBlockText)).toEqual(["乙方承担。", "1. 作废 本款", "期限    15日"])
})

it("reads tags as the rest of the app does, and leaves what is to be filled in", () => {
  const table =
    "<table>\n  <tr><th>年度</th>\n  <th>利息</th></tr>\n  <tr><td>2024</td><td>5000</td></tr>\n</table>"
  const blocks = blocksOf(`甲方：<Party A>，<u>乙方</u>：<A><br>____\n\n${table}`)
  expect(blocks.map(paperBlockText)).toEqual(["甲方：<Party A>，乙方：<A>\n____", "年度　利息\n2024　5000"])
})

/** How a paragraph is laid out among others. */
it.each([
  ["具状人：（签名）", "right"],
  ["申请人：林知夏\n2024年3月8日", "right"],
  ["二〇二四年三月八日", "right"],
  ["2024年3月8日\n被告向原告借款二十万元，约定一年后归还。", "indented"],
  ["２０２４年３月８日", "left"],
  ["此致：", "left"],
  ["（一）", "left"],
  ["第二部分", "left"],
  ["某市某区人民法院", "left"],
  ["原告不服。", "indented"]
])("%j stands %s", (text, expected) => {
  const block = blocksOf(`前文。\n\n${text}`)[1]
  if (block?.kind !== "paragraph") throw new Error("no paragraph")
  expect(block.indent ? "indented" : block.align).toBe(expected)
})

it("finds words whatever their letters and styles, and marks them where they stand", () => {
  const blocks = blocksOf("İ 见 **CASE** 和 Case 1\n\n| case | ca |\n| --- | --- |\n| se | |")
  const matches = paperMatches(paperSegments(blocks), " Case ")
  expect(matches.map(({ segmentKey }) => segmentKey)).toEqual(["p-0", "p-0", "table-1:0:0"])
  const ranges = paperRanges(matches, 1)
  const [paragraph] = blocks
  expect(paragraph?.kind === "paragraph" && markRuns(paragraph.runs, ranges.get("p-0")!)).toEqual([
    { text: "İ 见 " },
    { text: "CASE", bold: true, mark: "match" },
    { text: " 和 " },
    { text: "Case", mark: "current" },
    { text: " 1" }
  ])
  expect(paperMatches(paperSegments(blocks), "  ")).toEqual([])
  const ofBothWidths = paperSegments(blocksOf("（2026）京0105民初12号：利率10％"))
  expect(["(2026)京", "初12号:利率10%"].map((query) => paperMatches(ofBothWidths, query).length)).toEqual([
    1, 1
  ])
})

it("marks each part of a hit that reaches over several styles", () => {
  const runs = [{ text: "AB", bold: true }, { text: "CD" }] as const
  expect(markRuns(runs, [{ start: 1, end: 3, current: true }])).toEqual([
    { text: "A", bold: true },
    { text: "B", bold: true, mark: "current" },
    { text: "C", mark: "current" },
    { text: "D" }
  ])
})

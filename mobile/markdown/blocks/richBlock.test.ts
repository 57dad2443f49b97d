import { describe, expect, it } from "vitest"
import type { RichBlockKind } from "./blockKinds"
import { flattenRichBlock, parseCanonicalRichBlock, parseCanonicalRichBlockCached } from "./richBlock"

const parse = (kind: RichBlockKind, body: unknown) => parseCanonicalRichBlock(kind, JSON.stringify(body))

const question = (options: ReadonlyArray<unknown>, others: object = {}) => ({
  title: "路径",
  prompt: "走哪条路？",
  options,
  ...others
})

/** What is written out tells what was read: each body also holds entries and fields that must be dropped. */
describe("a block is written out as markdown, without what cannot be used", () => {
  it.each<[RichBlockKind, object, string]>([
    [
      "summary",
      {
        items: [{ label: " 标的*额 ", value: "48\n万", hint: "含利息" }, { label: "无效", value: 42 }, null]
      },
      "- **标的\\*额**：48 万（含利息）"
    ],
    [
      "timeline",
      {
        items: [
          { date: "3月1日", title: "立案", detail: "已受理", tone: "done" },
          { date: "5月", title: "届满", tone: "Risk" }
        ]
      },
      "- **3月1日** 立案：已受理（已完成）\n- **5月** 届满"
    ],
    [
      "matrix",
      { columns: ["项目", 7, "乙方"], rows: [{ cells: ["", "A", "", "多"], tone: "risk" }, { cells: [] }] },
      "**第 1 列**（风险）\n- 第 2 列：A"
    ],
    [
      "calc",
      {
        items: [
          { label: "利息", formula: "48 × 3%", amount: "1.44 万" },
          { label: "无效", amount: 1 }
        ],
        total: { label: "合计", amount: "49.44 万" },
        note: "暂计"
      },
      "**计算**\n- 利息：48 × 3% ＝ 1.44 万\n**合计：49.44 万**\n\n暂计"
    ],
    [
      "risks",
      {
        verdict: "可控",
        score: "90",
        items: [
          { title: "时效", level: "high", detail: "临近" },
          { title: "送达", level: "low" },
          { title: "无效", level: "High" }
        ]
      },
      "**风险清单分 83/100**（按风险条数折算，不代表整体评价）\u3000可控\n- 【高】**时效**：临近\n- 【低】**送达**"
    ],
    [
      "checklist",
      {
        items: [
          { text: "原件", done: true },
          { text: "复印件", done: "true" }
        ]
      },
      "- [x] 原件\n- [ ] 复印件"
    ],
    [
      "citation",
      {
        items: [{ law: "民法典", article: "第一条", text: "甲\r\n乙", note: "注意" }, { article: "第二条" }]
      },
      "**民法典 · 第一条**\n> 甲\n> 乙\n\n注意"
    ],
    [
      "evidence",
      { items: [{ name: "借条", form: "原件", status: "认可" }, { purpose: "无名" }] },
      "**借条**（原件）\n- 质证状态：认可"
    ],
    [
      "steps",
      { items: [{ title: "上诉", deadline: "十五日内", detail: "递交", done: true }, { title: " " }] },
      "**程序步骤**\n1. **上诉**（期限：十五日内）：递交（已完成）"
    ],
    [
      "chart",
      {
        type: "bar",
        x: { categories: [2024, "", 2025, "2026"] },
        y: { unit: "元" },
        series: [{ name: "收入", values: [1, 99, null, 2.5] }]
      },
      "**图表**\n- 2024：1元\n- 2026：2.5元\n\n（图表可在电脑上查看图形）"
    ],
    [
      "choice",
      {
        reason: "方案未定",
        questions: [
          question(
            [
              { label: "诉讼", recommended: true },
              { label: "" },
              { label: "和解", description: "快", recommended: true }
            ],
            {
              multiSelect: true
            }
          ),
          question([{ label: "只有一个" }])
        ]
      },
      "**需要你来定**：方案未定\n\n**路径**：走哪条路？（可多选）\n- 诉讼（推荐）\n- 和解：快\n\n可以直接回复你的选择。"
    ]
  ])("%s", (kind, body, expected) => {
    const block = parse(kind, body)
    expect(block && flattenRichBlock(block)).toBe(expected)
  })
})

it.each<[string, RichBlockKind, unknown]>([
  ["a list for a body", "summary", [{ label: "a", value: "b" }]],
  ["items behind the fiftieth", "summary", { items: [...Array(50).fill("x"), { label: "a", value: "b" }] }],
  ["columns without names", "matrix", { columns: [1, " "], rows: [{ cells: ["a"] }] }],
  ["a sum without a total", "calc", { items: [{ label: "a", amount: "1" }] }],
  ["one category", "chart", { type: "bar", categories: ["a", " "], series: [{ name: "s", values: [1, 2] }] }],
  [
    "a single number",
    "chart",
    { type: "bar", categories: ["a", "b"], series: [{ name: "s", values: [1, null] }] }
  ],
  ["a question with one option", "choice", { reason: "r", questions: [question([{ label: "a" }])] }],
  ["more than can be read", "checklist", { items: [{ text: "a" }], note: "x".repeat(20_000) }]
])("a block with %s is none", (_, kind, body) => {
  expect(parse(kind, body)).toBeNull()
})

it("cuts texts without leaving half a character", () => {
  const block = parse("checklist", { items: [{ text: `${"长".repeat(399)}😀` }] })
  expect(block).toMatchObject({ items: [{ text: "长".repeat(399) }] })
})

it("remembers the blocks that were asked for last", () => {
  const read = (text: string | number) =>
    parseCanonicalRichBlockCached("checklist", JSON.stringify({ items: [{ text: String(text) }] }))
  const [kept, lost] = [read("kept"), read("lost")]
  for (let other = 0; other < 126; other++) read(other)
  expect(read("kept")).toBe(kept)
  read("one too many")
  expect(read("kept")).toBe(kept)
  expect(read("lost")).not.toBe(lost)
})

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

/** The markdown shows how each block was read. Some fields have an unusual form or are missing, as agents write them. */
describe("a block is written out as markdown, with all that it says", () => {
  it.each<[RichBlockKind, object, string]>([
    [
      "summary",
      {
        items: [
          { label: " 标的*额 ", value: "48\n万", hint: "含利息" },
          { label: "页数", value: 42 },
          { label: "案由", value: null },
          "一审",
          null
        ]
      },
      "- **标的\\*额**：48 万（含利息）\n- **页数**：42\n- **案由**：—\n- 一审"
    ],
    [
      "timeline",
      {
        items: [
          { date: "3月1日", title: "立案", detail: "已受理", tone: "done" },
          { date: 2025, title: "届满", tone: "Risk" },
          { title: "执行" }
        ]
      },
      "- **3月1日** 立案：已受理（已完成）\n- **2025** 届满\n- 执行"
    ],
    [
      "matrix",
      {
        columns: ["项目", null, "乙方"],
        rows: [{ cells: ["", "A", "", "多"], tone: "risk" }, ["利息", 5000], { cells: [] }, { 项目: "本金" }]
      },
      "**第 1 列**（风险）\n- 第 2 列：A\n- 第 4 列：多\n\n**利息**\n- 第 2 列：5000\n\n**本金**"
    ],
    [
      "calc",
      {
        items: [
          { label: "利息", formula: "48 × 3%", amount: "1.44 万" },
          { label: "本金", amount: 480000 },
          { label: "违约金" }
        ],
        total: { label: "合计", amount: "49.44 万" },
        note: "暂计"
      },
      "**计算**\n- 利息：48 × 3% ＝ 1.44 万\n- 本金：480000\n- 违约金：—\n\n**合计：49.44 万**\n\n暂计"
    ],
    [
      "risks",
      {
        verdict: "可控",
        score: null,
        items: [
          { title: "时效", level: "high", detail: "临近" },
          { title: "送达", level: "low" },
          { title: "管辖", level: "严重" },
          { title: "鉴定", level: "待查" },
          "证人"
        ]
      },
      "**风险清单分 54/100**（按风险条数折算，不代表整体评价）\u3000可控\n- 【高】**时效**：临近\n- 【低】**送达**\n- 【高】**管辖**\n- 【待查】**鉴定**\n- 【未分级】**证人**"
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
        items: [{ law: "民法典", article: "第一条", text: "甲\r\n乙", note: "注意" }, { article: 667 }]
      },
      "**民法典 · 第一条**\n> 甲\n> 乙\n\n注意\n\n**第667条**"
    ],
    [
      "evidence",
      { items: [{ name: "借条", form: "原件", status: "认可" }, { purpose: "无名" }] },
      "**借条**（原件）\n- 质证状态：认可\n\n（另有 1 条没有显示）"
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
        x: { categories: [2024, "", 2025, "2026", "2027"] },
        y: { unit: "元" },
        series: [{ name: "收入", values: [1, 99, null, "2.5", "1.2亿"] }]
      },
      "**图表**\n- 2024：1元\n- —：99元\n- 2026：2.5元\n- 2027：1.2亿\n\n（图表可在电脑上查看图形）"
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
              { label: "和解", description: "快", recommended: true },
              ..."一二三"
            ],
            {
              multiSelect: true
            }
          ),
          question([{ label: "只有一个" }])
        ]
      },
      "**需要你来定**：方案未定\n\n**路径**：走哪条路？（可多选）\n- 诉讼（推荐）\n- 和解：快\n- 一\n- 二\n- 三\n\n可以直接回复你的选择。\n\n（另有 1 个问题没有显示）"
    ]
  ])("%s", (kind, body, expected) => {
    const block = parse(kind, body)
    expect(block && flattenRichBlock(block)).toBe(expected)
  })
})

it.each<[string, RichBlockKind, unknown]>([
  ["nothing to say", "summary", { items: [null, {}, { label: " " }] }],
  ["columns without names", "matrix", { columns: [null, " "], rows: [{ cells: ["a"] }] }],
  ["one category", "chart", { type: "bar", categories: ["a"], series: [{ name: "s", values: [1, 2] }] }],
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

it.each<[string, RichBlockKind, unknown, string]>([
  ["a list for a body", "checklist", ["甲"], "- [ ] 甲"],
  ["no total", "calc", { items: [{ label: "利息", amount: "1" }] }, "**计算**\n- 利息：1"],
  ["a total without a sum", "calc", { items: ["利息"], total: { label: "合计" } }, "**计算**\n- 利息：—"],
  [
    "sums apart from their unit",
    "calc",
    {
      items: [
        { label: "利息", value: 2, unit: "万元" },
        { label: "本金", amount: "10万", unit: "万元" }
      ],
      total: { amount: "12（含利息）", unit: "万元" }
    },
    "**计算**\n- 利息：2万元\n- 本金：10万元\n\n**合计：12（含利息）万元**"
  ],
  [
    "key figures apart from their unit",
    "summary",
    { items: [{ label: "争议金额", value: 18.64, unit: "万元" }] },
    "- **争议金额**：18.64万元"
  ],
  ["only a sum for a total", "calc", { items: ["利息"], total: 3 }, "**计算**\n- 利息：—\n\n**合计：3**"],
  [
    "no name for the first column",
    "matrix",
    { columns: ["原告主张", "被告抗辩"], rows: [{ cells: ["利息", "二分", "一分"] }] },
    "**利息**\n- 原告主张：二分\n- 被告抗辩：一分"
  ],
  [
    "no name for the first column, and as many others as a table may have",
    "matrix",
    { columns: [..."甲乙丙丁戊己庚计"], rows: [{ cells: ["3月", ..."12345678"] }] },
    "**3月**\n- 甲：1\n- 乙：2\n- 丙：3\n- 丁：4\n- 戊：5\n- 己：6\n- 庚：7\n- 计：8"
  ]
])("a block with %s is read all the same", (_, kind, body, expected) => {
  expect(flattenRichBlock(parse(kind, body)!)).toBe(expected)
})

it("says where it ends too early", () => {
  const block = parse("checklist", { items: [`${"长".repeat(398)}😀完`, ...Array(52).fill("短")] })
  expect(block).toMatchObject({ unseen: "另有 3 条没有显示" })
  expect(block).toHaveProperty("items.0.text", `${"长".repeat(398)}…`)
})

it.each([
  ["has no name by itself", ["", ..."甲乙丙丁戊己庚计"]],
  ["was not counted", [..."甲乙丙丁戊己庚辛计"]]
])("says that the total of a table is missing whose first column %s", (_, columns) => {
  const cells = ["3月", ...columns.filter((column) => column !== "")]
  expect(parse("matrix", { columns, rows: [{ cells }] })).toMatchObject({ unseen: "另有 1 列没有显示" })
})

it("offers nothing to be done with an item that its computer may count otherwise", () => {
  const block = parse("timeline", {
    items: [{ date: "3月1日", title: "甲" }, { title: "乙" }, { date: "5月1日", title: "丙" }]
  })
  expect(block).toMatchObject({ items: [{ place: 0 }, { place: null }, { place: null }] })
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

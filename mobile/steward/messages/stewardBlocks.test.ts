import { expect, it } from "vitest"
import { splitStewardRichBlocks, summarizeStewardBriefs } from "./stewardBlocks"

const block = (kind: string, body: unknown) =>
  `\`\`\`veskora:${kind}\n${typeof body === "string" ? body : JSON.stringify(body)}\n\`\`\``

/** The segments of a text: plain text as it is, blocks by their kind. */
const shown = (text: string, isGrowing = false) =>
  splitStewardRichBlocks(text, { isGrowing }).map((segment) =>
    segment.kind === "markdown" ? segment.text : `<${segment.kind}>`
  )

const BRIEF = JSON.stringify({ items: [{ lead: "明日" }] })
const MISSING = "（这里的清单没能显示，请到电脑上查看，或让助理重发。）"
const MISSING_TABLE = MISSING.replace("清单", "对照表")

it.each([
  ["without a block stays as it is", " 早 \n", [" 早 \n"]],
  ["that is blank shows nothing", " \n", []],
  ["around a block", `早\n${block("brief", { items: [{ lead: "明日" }] })}\n完`, ["早", "<brief>", "完"]],
  ["around what is not for reading", `早\n${block("case_hint", {})}\n完`, ["早", "完"]],
  ["around what cannot be read", `早\n${block("brief", "{")}\n完`, ["早", MISSING, "完"]],
  ["around a list that is empty", `早\n${block("brief", { items: [] })}\n完`, ["早", "完"]],
  ["around a list that says nothing", `早\n${block("brief", { items: [{}] })}\n完`, ["早", MISSING, "完"]],
  [
    "around what only conversations show",
    `早\n${block("matrix", { rows: [] })}\n完`,
    ["早", MISSING_TABLE, "完"]
  ],
  ["around a block that is never closed", `早\n\`\`\`veskora:brief\n${BRIEF}\n完`, ["早", "<brief>", "完"]],
  [
    "around one that is neither closed nor whole",
    '早\n```veskora:brief\n{"items":[\n{"text":"他说"不"}]}\n完',
    ["早", MISSING, "完"]
  ],
  [
    "with a block that begins before the last one ends",
    `\`\`\`veskora:brief\n${BRIEF}\n中\n${block("finding", { text: "晚" })}\n完`,
    ["<brief>", "中", "<brief>", "完"]
  ],
  [
    "with backticks in a block's text",
    `${block("finding", { text: "见 ```veskora:brief 一栏" })}\n完`,
    ["<brief>", "完"]
  ],
  ["that breaks off at once", '早\n```veskora:brief {"items":[]}', ["早"]]
])("a message %s", (_, text, expected) => expect(shown(text)).toEqual(expected))

it.each([
  ["先办**保全", ["先办**保全**"]],
  ["见[申请书](https:", ["见"]],
  ["| 项目", []],
  [`${block("finding", { text: "晚" })}\n**`, ["<brief>"]]
])("%j shows no half signs while it grows", (text, expected) => expect(shown(text, true)).toEqual(expected))

it("a block shows once it is whole, and nothing of it before", () => {
  const text = `早\n${block("finding", { text: "晚" })}\n完\n\`\`\`Veskora:brief\n${BRIEF}\n\`\`\``
  const begun = text.indexOf(BRIEF)
  for (let length = text.indexOf("```Veskora"); length < text.length; length++) {
    const isWhole = length >= begun + BRIEF.length
    expect(shown(text.slice(0, length), true)).toEqual([
      "早",
      "<brief>",
      "完",
      ...(isWhole ? ["<brief>"] : [])
    ])
  }
})

it.each([
  [
    { lead: 3, unit: "天", text: "举证期限届满" },
    { lead: "3", unit: "天", text: "举证期限届满" }
  ],
  [
    { lead: 12.5, unit: "万元", text: ["尾款", "利息"] },
    { lead: "12.5", unit: "万元", text: "尾款、利息" }
  ],
  [
    { unit: "天", text: "届满" },
    { lead: "事项", unit: null, text: "届满" }
  ],
  [{ title: "流水缺失" }, { lead: "事项", text: "流水缺失" }],
  ["补交原件", { lead: "事项", text: "补交原件" }]
])("the row %j is read", (item, expected) => {
  expect(splitStewardRichBlocks(block("brief", { items: [item] }))).toMatchObject([{ items: [expected] }])
})

it("a brief keeps the rows that say something, and where they lead", () => {
  const items = [
    { lead: "", title: "开庭", text: "九点半", tone: " Danger ", action: { link: { type: "files" } } },
    { lead: "12/14", action: { label: "看案件", link: { type: "project", projectId: " " } } },
    { unit: "天" }
  ]
  const text = `${block("brief", { title: "今天", items })}${block("finding", { summary: "换了律师" })}`
  expect(splitStewardRichBlocks(text)[0]).toEqual({
    kind: "brief",
    title: "今天",
    items: [
      {
        lead: "开庭",
        unit: null,
        tone: "danger",
        text: "九点半",
        action: { label: "查看", link: { type: "files" } }
      },
      { lead: "12/14", unit: null, tone: null, text: "", action: { label: "看案件", link: null } }
    ]
  })
  expect(summarizeStewardBriefs(text)).toEqual({ itemCount: 3, firstTitle: "今天" })
})

it.each([
  [
    "brief",
    { title: "今天", rows: [{ lead: 3, text: "届满" }, "补证"] },
    { title: "今天", items: [{ lead: "3" }, {}] }
  ],
  ["brief", { title: "今天没有安排" }, { title: null, items: [{ text: "今天没有安排" }] }],
  ["finding", ["流水缺失", { text: "换了律师" }], { items: [{ text: "流水缺失" }, { text: "换了律师" }] }],
  [
    "choice",
    { question: "调解？", options: ["是", "否"] },
    { questions: [{ prompt: "调解？", options: [{}, {}] }] }
  ],
  [
    "choice",
    { questions: [{ prompt: "调解？", options: "是/否" }] },
    { questions: [{ prompt: "调解？\n是/否" }] }
  ]
])("a %s may be written as %j", (kind, body, expected) => {
  expect(splitStewardRichBlocks(block(kind, body))).toMatchObject([expected])
})

it("a question goes by its place, and by its title where it asks nothing else", () => {
  const options = [{}, { label: " " }, { label: "调解", recommended: 1 }]
  expect(
    splitStewardRichBlocks(block("choice", { questions: [{ options }, { title: "怎么办", options }] }))
  ).toEqual([
    {
      kind: "choice",
      reason: null,
      questions: [
        {
          id: "q-1",
          title: "怎么办",
          prompt: "怎么办",
          multiSelect: false,
          options: [{ id: "opt-2", label: "调解", hint: null, recommended: true }]
        }
      ]
    }
  ])
})

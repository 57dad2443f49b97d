import { expect, it } from "vitest"
import { splitStewardRichBlocks, summarizeStewardBriefs } from "./stewardBlocks"

const block = (kind: string, body: unknown) =>
  `\`\`\`veskora:${kind}\n${typeof body === "string" ? body : JSON.stringify(body)}\n\`\`\``

/** Texts as they are, and of each block its kind. */
const shown = (text: string) =>
  splitStewardRichBlocks(text).map((segment) =>
    segment.kind === "markdown" ? segment.text : `<${segment.kind}>`
  )

it.each([
  ["without a block stays as it is", " 早 \n", [" 早 \n"]],
  ["that is blank shows nothing", " \n", []],
  ["around a block", `早\n${block("brief", { items: [{ lead: "明日" }] })}\n完`, ["早", "<brief>", "完"]],
  ["around what is not for reading", `早\n${block("case_hint", {})}\n完`, ["早", "完"]],
  ["around what cannot be read", `早\n${block("brief", "{")}\n完`, ["早", "完"]],
  [
    "that is still being written",
    `早\n${block("finding", { text: "晚" })}\n完\n\`\`\`Veskora:brief\n{`,
    ["早", "<brief>", "完"]
  ],
  ["that breaks off at once", '早\n```veskora:brief {"items":[]}', ["早"]]
])("a message %s", (_, text, expected) => expect(shown(text)).toEqual(expected))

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
        lead: "事项",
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

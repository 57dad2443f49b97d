import { describe, expect, it } from "vitest"
import { type RichBlockSegment, splitVeskoraMarkdown } from "./replySegments"

const CHECKLIST = '{"items":[{"text":"核对原件"}]}'
const block = (kind: string, body = CHECKLIST) => `\`\`\`veskora:${kind}\n${body}\n\`\`\`\n`

/** What a reply is made of, each block with its number. */
const outline = (segments: ReadonlyArray<RichBlockSegment>) =>
  segments.map((segment) =>
    segment.kind === "markdown" ? segment.markdown : `${segment.kind} ${segment.blockKind} ${segment.ordinal}`
  )
const finished = (markdown: string) => outline(splitVeskoraMarkdown(markdown, { streaming: false }))
const growing = (markdown: string) => outline(splitVeskoraMarkdown(markdown, { streaming: true }))

it.each([
  ["no text", "", []],
  [
    "Windows lines",
    `前\r\n${block("checklist").replaceAll("\n", "\r\n")}后`,
    ["前\n", "block checklist 0", "后"]
  ],
  [
    "an unknown kind, which keeps its number",
    `${block("poem")}${block("CheckList")}`,
    [block("poem"), "block checklist 1"]
  ],
  ["a body that is no JSON", `${block("summary", "{")}后`, ["invalid summary 0", "后"]],
  [
    "a block within a code example, which has no number",
    `\`\`\`md\n\`\`\`veskora:summary\n\`\`\`\n${block("checklist")}`,
    ["```md\n```veskora:summary\n```\n", "block checklist 0"]
  ],
  [
    "a fence that nothing closes, with text and another block behind the JSON",
    `\`\`\`veskora:checklist\n${CHECKLIST}\`\`\`\n\n后\n\`\`\`veskora:checklist\n${CHECKLIST}`,
    ["block checklist 0", "后\n", "block checklist 1"]
  ],
  ["a drawing cut short", "```veskora:svg\n<svg>\n后", ["invalid svg 0"]],
  [
    "words behind the kind",
    `\`\`\`veskora:checklist 待办\n${CHECKLIST}\n\`\`\``,
    [`\`\`\`veskora:checklist 待办\n${CHECKLIST}\n\`\`\``]
  ]
])("a reply with %s", (_, markdown, expected) => {
  expect(finished(markdown)).toEqual(expected)
})

it("keys each part by where it begins", () => {
  const segments = splitVeskoraMarkdown(`前\r\n\r\n${block("checklist")}后`, { streaming: false })
  expect(segments.map(({ start }) => start)).toEqual([0, 3, 3 + block("checklist").length])
})

describe("while a reply grows", () => {
  const reply = `说明\n\n${block("checklist")}\n\`\`\`js\nlet a\n\`\`\`\n然后\n${block("steps")}完`

  it("never shows a block's fence or body as text", () => {
    for (let length = 1; length <= reply.length; length++) {
      const text = growing(reply.slice(0, length)).filter((part) => !/^(?:block|pending|invalid) /.test(part))
      expect(text.join("")).not.toMatch(/`{1,3}\s*v|veskora|items/)
    }
  })

  it("keeps what stands before as the same objects", () => {
    const [, before] = splitVeskoraMarkdown(reply.slice(0, -1), { streaming: true })
    const [, after] = splitVeskoraMarkdown(reply, { streaming: true })
    expect(before).toMatchObject({ kind: "block" })
    expect(before?.kind === "block" && after?.kind === "block" && before.block === after.block).toBe(true)
  })

  it.each([
    ["文\n``", ["文\n"]],
    ["文\n``` Veskora:ch", ["文\n"]],
    ["文\n```js", ["文\n```js"]],
    ["文\n```veskora:chart", ["文\n", "pending chart 0"]],
    [`\`\`\`veskora:checklist\n${CHECKLIST}\`\`\`\n后`, ["pending checklist 0"]]
  ])("%j", (markdown, expected) => {
    expect(growing(markdown)).toEqual(expected)
  })
})
